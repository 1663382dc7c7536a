/*
 * Checks how the length of a column, as found in a model, ends up in its domain name and type, and
 * when an earlier run still covers the present attributes.
 */
import { expect, test } from 'vitest';
import { dataTypeLines } from '@/analysis/candidates/domain/domainPrompt';
import { DEFAULT_CRITERIA } from '@/analysis/standard/criteria/defaultCriteria';
import { buildDomainName } from '@/analysis/standard/names/domainName';
import { buildModel } from '../../../../test/buildModel';
import { areAnalysed, collectTargets } from './collectTargets';

// Text that is no size is dropped, a unit such as BYTE is cut off, and '10, 2' splits into length
// and precision.
test.each([
  ["'child','other'", 'VC', 'VARCHAR'],
  ['Polygon,4326', 'VC', 'VARCHAR'],
  ['20 BYTE', 'VC20', 'VARCHAR(20)'],
  ['max', 'VCMAX', 'VARCHAR(MAX)'],
  ['10, 2', 'VC10_2', 'VARCHAR(10,2)'],
  [30, 'VC30', 'VARCHAR(30)'],
])('a column of the length %s belongs to the domain %s', (dataLength, domain, type) => {
  const model = buildModel({ 고객: ['#구분:KIND'] });
  Object.assign(model.attrs[0].items[0], { dataType: 'VARCHAR', dataLength });
  expect(collectTargets([model], DEFAULT_CRITERIA).map(buildDomainName)).toEqual([domain]);
  // The prompt lines describe the same column, so both ways of reading a length must agree.
  expect(dataTypeLines([model])).toEqual([`타입: ${type}, 사용속성: "구분"`]);
});

test.each([
  ['is done as it was', ['고객번호:CUST_NO', '비고:RMRK'], true],
  ['is done with other logical names', ['번호:CUST_NO', '비고:RMRK'], true],
  ['is done with a column less', ['고객번호:CUST_NO'], true],
  ['is not done with one column in the place of another', ['고객번호:CUST_NO', '등급:GRD_CD'], false],
])('after a run, a model %s', (_what, columns, isAnalysed) => {
  const [before, now] = [['고객번호:CUST_NO', '비고:RMRK'], columns].map((rows) =>
    collectTargets([buildModel({ 고객: rows })], DEFAULT_CRITERIA),
  );
  // The last case has two columns before and after, so comparing numbers alone would wrongly pass
  // it.
  expect(areAnalysed(now, before)).toBe(isAnalysed);
});
