import type { Stored } from '@/analysis/workflow/records';

type Result = Stored<object> | undefined;

/** Says so when one of `sources` was run again or corrected after `result` had been made of it. */
export const outdatedHint = (result: Result, ...sources: Result[]): string | false =>
  !!result &&
  sources.some((source) => source && source.timestamp > result.timestamp) &&
  '이전 단계가 바뀌었습니다. 다시 실행해주세요';
