/*
 * Renders one row of the tree in a real layout and measures it, to make sure that a long new name
 * is the part that gives way.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { PropagationTreeNode } from '@/model/relationships/identifierRecords';
import { PropagationTree } from './PropagationTree';

// The second name has 8 × 8 = 64 characters, far more than fits in 550 px.
test.each(['번호', '전력시장운영규칙'.repeat(8)])(
  'the new name %s leaves all around it in sight',
  async (newAttrName) => {
    // A single node without children or conflict keeps each query below down to one match.
    const node: PropagationTreeNode = {
      id: '주문.고객번호',
      entityId: '주문',
      entityName: '주문',
      attrId: '주문.고객번호',
      attrName: '고객번호',
      edgeId: '고객-주문',
      hasConflict: false,
      conflictReason: null,
      newAttrName,
      relationType: 'identifying',
      children: [],
    };
    const { getByRole, getByText } = await render(
      <div style={{ width: 550 }}>
        <PropagationTree
          nodes={[node]}
          mode="rename"
          ticked={new Set()}
          collapsed={new Set()}
          onTick={() => {}}
          onExpand={() => {}}
        />
      </div>,
    );
    const edgesOf = (part: { element(): Element }) => part.element().getBoundingClientRect();
    expect(edgesOf(getByRole('checkbox')).right).toBeLessThan(edgesOf(getByText('주문')).left);
    // Text that is cut off has a `scrollWidth` above its `clientWidth`, so equal widths mean that
    // the old name is shown whole.
    const { clientWidth, scrollWidth } = getByText('고객번호').element();
    expect(clientWidth).toBe(scrollWidth);
    // The relation tag at the end of the row must not be pushed out of the tree.
    expect(edgesOf(getByText('식별')).right).toBeLessThanOrEqual(edgesOf(getByRole('tree')).right);
  },
);
