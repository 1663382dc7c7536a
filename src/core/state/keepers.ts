import { standardDB } from '@/core/storage/keyValueStore';
import { MapKeeper } from '@/core/storage/MapKeeper';
import { isRecord } from '@/core/support/nested';
import { readDictionary } from '@/model/dictionary/standardDictionary';
import { type RecordMapName, recordMaps, workflowActions } from './daExtensionSlice';
import { dictionaryActions } from './standardDictionarySlice';
import type { createStore, RootState } from './store';

export type KeptName = 'standardDictionary' | RecordMapName;

/** What the user chose to keep, or had no choice about. */
const isKept = (record: unknown): boolean => isRecord(record) && record.persistWorkflow !== false;

/** Keep the standard dictionaries and the records of every analysis over a restart. */
export function createKeepers(store: ReturnType<typeof createStore>) {
  const keeperOf = (map: RecordMapName) =>
    new MapKeeper<RootState>({
      store,
      records: standardDB.store(map === 'standardAnalysisWorkflow' ? 'analyses' : map),
      select: ({ base }) => base.daExtension[map],
      isKept,
      restore(entries) {
        const records = Object.fromEntries(Object.entries(entries).filter(([, record]) => isKept(record)));
        store.dispatch(workflowActions.restoreRecords({ map, records: records as Record<string, object> }));
      },
      failure: '분석 결과를 저장하지 못했습니다. 필요한 내용은 파일로 내보내 보관해 주세요.',
    });
  const dictionaries = new MapKeeper<RootState>({
    store,
    records: standardDB.store('dictionaries'),
    select: ({ base }) => base.standardDictionary,
    restore(entries) {
      const read = Object.entries(entries).map(([key, stored]) => [key, readDictionary(stored)]);
      store.dispatch(dictionaryActions.restoreDictionaries(Object.fromEntries(read)));
    },
    failure: '표준사전을 저장하지 못했습니다. 파일로 내보내 보관해 주세요.',
  });
  return new Map<KeptName, MapKeeper<RootState>>([
    ['standardDictionary', dictionaries],
    ...recordMaps.map((map) => [map, keeperOf(map)] as const),
  ]);
}
