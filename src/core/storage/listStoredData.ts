/*
 * Gathers what this origin keeps in local storage and IndexedDB, with a Korean description for
 * each name: the tables describe the known ones, a general text the others. Entries also get their
 * size. When the databases can't be listed, that is logged and the entries still come back.
 */
import { logWarn } from '@/core/support/logging';

export interface StoredData {
  name: string;
  description: string;
  /** In bytes, of entries only. */
  size?: number;
}

const KNOWN_KEYS: Record<string, string> = {
  savedCredentials: '저장된 로그인 ID',
  admin: 'OAuth 로그인 정보',
  naverOAuthState: 'Naver OAuth 상태값',
  'persist:base': '저장된 작업 상태 (열린 모델, 분석 결과 등)',
};

const KNOWN_DATABASES: Record<string, string> = {
  Kestrova: '로컬 저장 모델 및 프리뷰 이미지',
  KestrovaStandard: '표준사전과 분석 결과',
  ModelDataDB: '세션 모델 데이터 (새로고침 유지)',
  'tarlowe-db': 'tarlowe-db 저장소',
};

/**
 * Counts UTF-8 bytes of the value, not characters, and leaves the key out: '가' gives 3.
 */
const sizeOf = (text: string) => new TextEncoder().encode(text).length;

async function listDatabases(): Promise<StoredData[]> {
  try {
    const databases = await indexedDB.databases();
    return databases.map(({ name = '', version }) => ({
      name: `${name} (v${version})`,
      description: KNOWN_DATABASES[name] ?? '기타 데이터베이스',
    }));
  } catch (error) {
    logWarn('데이터베이스 목록 조회 실패:', error);
    return [];
  }
}

/** What the browser keeps for the application on this machine. */
export async function listStoredData(): Promise<{ entries: StoredData[]; databases: StoredData[] }> {
  // Known keys come first, in the order of the table, and only those with a value.
  const known = Object.keys(KNOWN_KEYS).filter((name) => localStorage.getItem(name));
  const others = Object.keys(localStorage).filter((name) => !(name in KNOWN_KEYS));
  const entries = [...known, ...others].map((name) => ({
    name,
    description: KNOWN_KEYS[name] ?? '기타 데이터',
    size: sizeOf(localStorage.getItem(name) ?? ''),
  }));
  return { entries, databases: await listDatabases() };
}
