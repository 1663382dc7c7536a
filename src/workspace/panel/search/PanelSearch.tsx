/*
 * Draws the search field of a panel with two arrow buttons beside it. The text belongs to the
 * parent: typing, Escape and the clear button report back through callbacks, and the hits are
 * drawn elsewhere. The arrows read the location history from the store, dispatch a step in it and
 * then go to the neighbouring place with goToPlace.
 */
import { ArrowLeft, ArrowRight, Search, X } from 'lucide-react';
import type { RefObject } from 'react';
import { commonActions } from '@/core/state/commonSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { Input } from '@/ui/kit';
import { PanelButton } from '@/workspace/panel/PanelButton';
import { goToPlace } from './goToPlace';

interface Props {
  field: RefObject<HTMLInputElement | null>;
  text: string;
  onType: (text: string) => void;
  onClear: () => void;
}

/** Finds names in all open models, with a way back through the places that were visited. */
export function PanelSearch({ field, text, onType, onClear }: Props) {
  const dispatch = useAppDispatch();
  const { items, currentIndex } = useAppSelector((state) => state.base.common.locationHistory);
  // The labels of both arrows count places from 1. With 5 items and currentIndex 2, back leads to
  // items[1] and reads 2/5, forward leads to items[3] and reads 4/5.
  const hasBack = currentIndex > 0;
  const hasForward = currentIndex < items.length - 1;

  const goBack = () => {
    // items and currentIndex are those of this render, so the dispatch does not shift the index
    // that the next line reads.
    dispatch(commonActions.goBackLocation());
    goToPlace(items[currentIndex - 1]);
  };
  const goForward = () => {
    dispatch(commonActions.goForwardLocation());
    goToPlace(items[currentIndex + 1]);
  };

  return (
    <div className="flex items-center gap-1 py-2 ps-2">
      <Input
        ref={field}
        size="xs"
        className="grow"
        value={text}
        placeholder="모델, 엔터티, 속성 검색..."
        aria-label="모델, 엔터티, 속성 검색"
        prefix={<Search size={14} aria-hidden />}
        suffix={text ? <PanelButton icon={X} label="지우기" onClick={onClear} /> : undefined}
        onChange={(event) => onType(event.target.value)}
        onKeyDown={(event) => {
          if (event.key === 'Escape') onType('');
        }}
      />
      <PanelButton
        icon={ArrowLeft}
        label={hasBack ? `이전 위치로 (${currentIndex}/${items.length})` : '이전 위치 없음'}
        disabled={!hasBack}
        onClick={goBack}
      />
      <PanelButton
        icon={ArrowRight}
        label={hasForward ? `다음 위치로 (${currentIndex + 2}/${items.length})` : '다음 위치 없음'}
        disabled={!hasForward}
        onClick={goForward}
      />
    </div>
  );
}
