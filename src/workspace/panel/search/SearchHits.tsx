/*
 * Runs the search over the open models and lists its hits as buttons under models, entities and
 * attributes. The text arrives deferred, the models come from the store, and searchModels turns
 * both into the three lists inside one memo. A click on a hit puts its place into the location
 * history and then moves there.
 */
import { useDeferredValue, useMemo } from 'react';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, useAppDispatch, useAppSelector } from '@/core/state/store';
import { labelModels } from '@/model/records/labelModels';
import type { ModelRecord } from '@/model/records/model';
import { Blank } from '@/ui/kit';
import { goToPlace } from './goToPlace';
import { MIN_SEARCH_LENGTH, type SearchHit, searchModels } from './searchModels';

/** What the text finds in all open models. It stays while the user goes through it. */
export function SearchHits({ text, onClear }: { text: string; onClear: () => void }) {
  const dispatch = useAppDispatch();
  // A late copy of the text: typing stays quick while the hits of the previous text are still on
  // show.
  const wanted = useDeferredValue(text);
  const multiModelData = useAppSelector((state) => state.base.common.multiModelData);
  // The models keep their order when a hit leads to another one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text is another search
  const firstKey = useMemo(() => activeModel().key, [wanted]);
  const { models, entities, attributes, total, isCut } = useMemo(() => {
    // 1 for the model that was active when the text changed, 0 for the others. The sort is stable,
    // so with c first, a, b, c becomes c, a, b. The labels are made from the unsorted order.
    const isFirst = ({ key }: ModelRecord) => Number(key === firstKey);
    const models = Object.values(multiModelData);
    return searchModels(
      wanted,
      models.toSorted((a, b) => isFirst(b) - isFirst(a)),
      labelModels(models),
    );
  }, [wanted, multiModelData, firstKey]);
  // Too short a text also gives a total of 0, so without this check a single letter would show the
  // message for no results.
  if (wanted.trim().length < MIN_SEARCH_LENGTH) return null;
  if (total === 0) {
    return <Blank lines={['검색 결과가 없습니다.']} />;
  }

  // subText serves the list alone and is left out of the history entry.
  const choose = ({ subText: _subText, ...place }: SearchHit) => {
    dispatch(commonActions.pushLocationHistory(place));
    goToPlace(place);
  };
  const section = (title: string, hits: SearchHit[]) =>
    hits.length > 0 && (
      <section aria-label={title}>
        <h6 className="px-2 pt-3 pb-1 text-xs text-quiet">
          {title} ({hits.length})
        </h6>
        {hits.map((hit) => (
          <button
            key={`${hit.modelKey} ${hit.entityId} ${hit.attrId}`}
            type="button"
            className="search-hit"
            title={[hit.displayText, hit.subText].filter(Boolean).join('\n')}
            onClick={() => choose(hit)}
          >
            <span className="block truncate">{hit.displayText}</span>
            {hit.subText && <span className="block truncate text-xs text-quiet">{hit.subText}</span>}
          </button>
        ))}
      </section>
    );

  return (
    <div className="min-h-0 flex-1 overflow-y-auto pb-2">
      <div className="flex items-center justify-between px-2 text-xs">
        {isCut && '처음 '}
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
