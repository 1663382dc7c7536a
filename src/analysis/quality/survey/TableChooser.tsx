/*
 * Offers the open models and their tables in two linked selects. A chosen table determines the
 * model shown; the component's own model key counts only while there is no table. Picking a model
 * therefore clears the table through `onChoose`. The model doesn't narrow the list of tables, it
 * only moves its own to the front.
 */
import { useMemo, useState } from 'react';
import { SearchSelect } from '@/analysis/quality/SearchSelect';
import { useAppSelector } from '@/core/state/store';
import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import { labelModels } from '@/model/records/labelModels';
import { Select } from '@/ui/kit';
import type { SurveyEntity } from './records';
import { tableOf } from './targetSelection';

interface Props {
  isDisabled: boolean;
  entity: SurveyEntity | undefined;
  onChoose: (entity: SurveyEntity | undefined) => void;
}

/** Chooses the table whose data a file holds, among those of all open models. */
export function TableChooser({ isDisabled, entity, onChoose }: Props) {
  const models = useAppSelector((state) => state.base.common.multiModelData);
  const activeKey = useAppSelector((state) => state.base.common.modelInfo.key);
  // The active model is just the starting value: activating another one later doesn't change the
  // choice here.
  const [ownModelKey, setOwnModelKey] = useState(activeKey);
  const modelKey = entity?.modelKey ?? ownModelKey;
  const modelChoices = Object.values(models);
  const labels = useMemo(() => labelModels(Object.values(models)), [models]);

  const tables = useMemo(() => {
    const all = Object.values(models).flatMap((model) =>
      extractEntitiesWithAttributes(model).map((table): SurveyEntity => tableOf(model, table)),
    );
    // The tables of the chosen model come first.
    const isOwn = (table: SurveyEntity) => table.modelKey === modelKey;
    // Both filters keep the given order, so with models A and B open and B chosen, B's tables come
    // first, then A's, each in their former order.
    return [...all.filter(isOwn), ...all.filter((table) => !isOwn(table))];
  }, [models, modelKey]);

  return (
    <>
      <span>모델 선택:</span>
      <Select
        aria-label="모델 선택"
        size="xs"
        className="w-56"
        isDisabled={isDisabled || modelChoices.length === 0}
        placeholder={modelChoices.length > 0 ? '모델명 검색...' : '열린 모델 없음'}
        noOptionsMessage={() => '검색 결과 없음'}
        options={modelChoices}
        value={models[modelKey] ?? null}
        getOptionValue={({ key }) => key}
        getOptionLabel={({ key }) => `${labels.get(key)}${key === activeKey ? ' (현재 활성)' : ''}`}
        onChange={(model) => {
          // Both calls are needed. If the entity stayed, its `modelKey` would outweigh the new
          // key, and the select would fall back to the old model.
          setOwnModelKey(model?.key ?? '');
          onChoose(undefined);
        }}
      />
      <span>테이블 선택:</span>
      <SearchSelect
        aria-label="테이블 선택"
        className="min-w-64 flex-1"
        isDisabled={isDisabled || tables.length === 0}
        placeholder="테이블명/엔터티명/모델명 검색..."
        options={tables}
        value={entity ?? null}
        getOptionValue={(table) => `${table.modelKey}::${table.entityId}`}
        getOptionLabel={(table) =>
          `${table.tableName || '-'} (${table.entityName}) - ${labels.get(table.modelKey) ?? table.modelName}`
        }
        onChange={(table) => onChoose(table ?? undefined)}
      />
    </>
  );
}
