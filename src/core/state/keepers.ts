import { standardDB } from '@/core/storage/keyValueStore';
import { MapKeeper } from '@/core/storage/MapKeeper';
import { isRecord } from '@/core/support/nested';
import { readDictionary } from '@/model/dictionary/standardDictionary';
import { hasContent, type RecordMapName, recordMaps, workflowActions } from './daExtensionSlice';
import { dictionaryActions } from './standardDictionarySlice';
import type { createStore, RootState } from './store';

export type KeptName = 'standardDictionary' | RecordMapName;

const TRY_AGAIN = '지워진 것은 아니니 프로그램을 다시 시작해 보세요.';

/** Whether a record outlives the page: unless the user wants it forgotten, or it only says that a window was open. */
const isKept = (record: unknown): boolean =>
  isRecord(record) && record.persistWorkflow !== false && hasContent(record);

/**
 * Keep the standard dictionaries and the records of every analysis over a restart, each record by itself under the key
 * of its model or project.
 */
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
      failure: '분석 결과를 저장하지 못했습니다. 필요한 내용은 파일로 내보내 보관해주세요.',
      damage: `저장된 분석 결과 일부를 읽지 못했습니다. ${TRY_AGAIN}`,
    });
  const dictionaries = new MapKeeper<RootState>({
    store,
    records: standardDB.store('dictionaries'),
    select: ({ base }) => base.standardDictionary,
    restore(entries) {
      const read = Object.entries(entries).map(([key, stored]) => [key, readDictionary(stored)]);
      store.dispatch(dictionaryActions.restoreDictionaries(Object.fromEntries(read)));
    },
    failure: '표준사전을 저장하지 못했습니다. 파일로 내보내 보관해주세요.',
    damage: `저장된 표준사전 일부를 읽지 못했습니다. ${TRY_AGAIN}`,
  });
  return new Map<KeptName, MapKeeper<RootState>>([
    ['standardDictionary', dictionaries],
    ...recordMaps.map((map) => [map, keeperOf(map)] as const),
  ]);
}
