/*
 * Checks the ids and the summary read from an empty answer, from a success with and without a
 * readable id, and from a mixed answer.
 */
import { expect, test } from 'vitest';
import { readCopyResults } from './copyResults';

test.each([
  [{}, [], '복제된 모델이 없습니다.'],
  [{ A: '성공:MDL1' }, ['MDL1'], '1개의 모델이 성공적으로 복제되었습니다.'],
  [{ A: '성공: <b>완료</b>' }, [], '1개의 모델이 성공적으로 복제되었습니다.'],
  [
    { A: '공개가 끝난 모델입니다.', B: '성공:MDL2', C: null },
    ['MDL2'],
    '1개의 모델이 성공적으로 복제되었습니다.\n2개의 모델 복제 중 오류가 발생했습니다:\n모델 ID A: 공개가 끝난 모델입니다.\n모델 ID C: null',
  ],
])('the answer %o names the copies %o', (results, copies, summary) => {
  expect(readCopyResults(results)).toEqual({ copies, summary });
});
