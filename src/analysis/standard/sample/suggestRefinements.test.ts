/*
 * Checks which refinement rules are suggested with logical naming off and on, and then applies
 * them to a name to see that they work as a chain.
 */
import { expect, test } from 'vitest';
import { DEFAULT_CRITERIA } from '@/analysis/standard/criteria/defaultCriteria';
import { refineBy } from '@/analysis/standard/names/refineBy';
import { collectTargets } from '@/analysis/standard/run/collectTargets';
import { buildModel } from '../../../../test/buildModel';
import { suggestRefinements } from './suggestRefinements';

/**
 * Logical and physical names are the same here. With logical naming on, both must count as
 * unnamed, which just reaches the least count of two.
 */
const UNNAMED = ['CUST_NO:CUST_NO', 'CUST_NM:CUST_NM'];

// The second case adds two names with a hyphen. They must not bring in a rule of their own while
// logical naming is off.
test.each<[enabled: boolean, attributes: string[], first: string]>([
  [false, [], 'physical_to_logical'],
  [false, [...UNNAMED, '우편-번호:ZIP', '전화-번호:TEL'], 'physical_to_logical'],
  [true, UNNAMED, 'copy_physical_to_logical'],
])(
  'with logical naming %s, %j gets four rules that name by the physical name',
  (enabled, attributes, first) => {
    const criteria = { ...DEFAULT_CRITERIA, logical: { ...DEFAULT_CRITERIA.logical, enabled } };
    const rules = suggestRefinements(collectTargets([buildModel({ 고객: attributes })], criteria), criteria);
    expect([rules.length, rules[0].id]).toEqual([4, first]);
    const physicalName = 'CUST_PhysDate_no';
    // Step by step: the copy gives CUST_PhysDate_no, without the prefix it is PhysDate_no, then
    // PhysDate no, and the split makes Phys Date no.
    expect(refineBy(rules)({ logicalName: '', physicalName })).toEqual({
      logicalName: 'Phys Date no',
      physicalName,
    });
  },
);
