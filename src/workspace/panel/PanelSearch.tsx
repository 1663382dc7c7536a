/*
 * Draws a search field, two arrows through the visited places and, once the trimmed text has
 * MIN_SEARCH_LENGTH characters, the hits. The text belongs to the parent: typing, Escape and the
 * clear buttons all go through onType. Hits are worked out from the open models in the store.
 * Choosing one records its place in the location history before going there, while the arrows move
 * within that history and add nothing to it.
 */
import { ArrowLeft, ArrowRight, Search, X } from 'lucide-react';
import { useDeferredValue, useMemo } from 'react';
import { commonActions } from '@/core/state/commonSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { Input } from '@/ui/kit';
import { goToPlace } from './goToPlace';
import { PanelButton } from './PanelButton';
import { MIN_SEARCH_LENGTH, type SearchHit, searchModels } from './searchModels';

interface Props {
  text: string;
  onType: (text: string) => void;
}

/** Finds names in all open models, with a way back through the places that were visited. */
export function PanelSearch({ text, onType }: Props) {
  const dispatch = useAppDispatch();
  const { items, currentIndex } = useAppSelector((state) => state.base.common.locationHistory);
  // The labels of the arrows count from one: with five places and currentIndex 2, back reads 2/5
  // and forward 4/5. At either end PanelButton is disabled and drops the click, so goBack and
  // goForward need no range check of their own.
  const hasBack = currentIndex > 0;
  const hasForward = currentIndex < items.length - 1;

  // The dispatch does not change items and currentIndex in this closure. They are still those of
  // the last render, so the target is counted from the old index: from 2 it goes to items[1].
  const goBack = () => {
    dispatch(commonActions.goBackLocation());
    goToPlace(items[currentIndex - 1]);
  };
  const goForward = () => {
    dispatch(commonActions.goForwardLocation());
    goToPlace(items[currentIndex + 1]);
  };

  return (
    <>
      <div className="flex items-center gap-1 py-2 ps-2">
        <Input
          size="xs"
          className="grow"
          value={text}
          placeholder="모델, 엔터티, 속성 검색..."
          aria-label="모델, 엔터티, 속성 검색"
          prefix={<Search size={14} aria-hidden />}
          suffix={text ? <PanelButton icon={X} label="지우기" onClick={() => onType('')} /> : undefined}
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
      {text.trim().length >= MIN_SEARCH_LENGTH && <SearchHits text={text} onClear={() => onType('')} />}
    </>
  );
}

function SearchHits({ text, onClear }: { text: string; onClear: () => void }) {
  const dispatch = useAppDispatch();
  // Typing is drawn first and the search follows, so for a moment the hits can belong to an
  // earlier text.
  const wanted = useDeferredValue(text);
  const multiModelData = useAppSelector((state) => state.base.common.multiModelData);
  const { models, entities, attributes, total } = useMemo(
    () => searchModels(wanted, Object.values(multiModelData)),
    [wanted, multiModelData],
  );
  // This return has to stay below the hooks, which must run in the same order on every render.
  if (total === 0) {
    return <p className="py-8 text-center text-gray-500 dark:text-gray-400">검색 결과가 없습니다.</p>;
  }

  // The second line of a hit is only for display, so it is left out of the place that is stored
  // and visited.
  const choose = ({ subText: _subText, ...place }: SearchHit) => {
    dispatch(commonActions.pushLocationHistory(place));
    goToPlace(place);
  };
  // An empty list gives false, which React draws as nothing, so the heading goes away with its
  // hits.
  const section = (title: string, hits: SearchHit[]) =>
    hits.length > 0 && (
      <section aria-label={title}>
        <h6 className="px-2 pt-3 pb-1 text-xs text-gray-500 dark:text-gray-400">
          {title} ({hits.length})
        </h6>
        {hits.map((hit) => (
          <button
            key={`${hit.modelKey} ${hit.entityId} ${hit.attrId}`}
            type="button"
            className="search-hit"
            onClick={() => choose(hit)}
          >
            <span className="block truncate">{hit.displayText}</span>
            {hit.subText && (
              <span className="block truncate text-xs text-gray-500 dark:text-gray-400">{hit.subText}</span>
            )}
          </button>
        ))}
      </section>
    );

  return (
    <div className="min-h-0 flex-1 overflow-y-auto pb-2">
      <div className="flex items-center justify-between px-2 text-xs">
        {total}개의 결과
        <button
          type="button"
          title="검색 초기화"
          className="text-blue-600 dark:text-blue-300"
          onClick={onClear}
        >
          초기화
        </button>
      </div>
      {section('모델', models)}
      {section('엔터티', entities)}
      {section('속성', attributes)}
    </div>
  );
}
