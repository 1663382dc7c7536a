import { EdgeLabelRenderer } from '@xyflow/react';
import { memo, useMemo, useState } from 'react';
import { useAppSelector } from '@/core/state/store';
import { useIsMenuOpen } from '@/diagram/view/lineMenu';
import { emsOf } from '@/model/layout/boxSize';
import { buildEdgeLabels, type EdgeData } from '@/model/records/edges';
import { findAttrGroup } from '@/model/records/lookups';
import { carriesLine } from '@/model/relationships/carriedKeys';
import { classNames } from '@/ui/kit';
import { EdgeControls } from './EdgeControls';

interface EdgeLabelProps {
  lineId: string;
  childId: string;
  data?: EdgeData;
  selected: boolean;
  /** The pointer is on the line: it may be on its way to the controls. */
  isHovered: boolean;
  x: number;
  y: number;
  /** How far the line's ends are apart when it runs sideways. */
  gap: number;
}

/** What a marker takes at either end of a line. */
const MARKER_LENGTH = 20;
const FONT_SIZE = 10;

/** A name too long for its line stands above it, where it leaves the markers readable. */
const isTooLong = (name: string, gap: number): boolean => emsOf(name) * FONT_SIZE > gap - 2 * MARKER_LENGTH;

/** What a line is called: after the keys it carries, else as it was stored. Empty when it shows no name. */
function useLineName({ lineId, childId, data }: Pick<EdgeLabelProps, 'lineId' | 'childId' | 'data'>): string {
  const isShown = useAppSelector(
    ({ base: { common } }) => data?.labelVisible ?? common.edgeLabelVisible === true,
  );
  const isPhysical = useAppSelector((state) => state.base.common.diagramMode === 'P');
  const items = useAppSelector((state) => findAttrGroup(state.base.common.modelInfo.attrs, childId)?.items);
  return useMemo(() => {
    if (!isShown) return '';
    const keys = items?.filter((item) => carriesLine(item, lineId)) ?? [];
    const names = keys.length > 0 ? buildEdgeLabels(keys) : data;
    return (isPhysical && names?.physicalLabel) || names?.label || '';
  }, [isShown, isPhysical, items, lineId, data]);
}

/** The middle of a line: its name, with the controls above it while the pointer rests there or after a click. */
export const EdgeLabel = memo(function EdgeLabel(props: EdgeLabelProps) {
  const { lineId, selected, isHovered, x, y, gap } = props;
  const [isPointed, setPointed] = useState(false);
  const isMenuOpen = useIsMenuOpen(lineId);
  const isClicked = useAppSelector(
    ({ base: { common } }) =>
      selected && common.focusInfo.focusArea === 'edge' && common.focusInfo.id === lineId,
  );
  const name = useLineName(props);
  const isAbove = isTooLong(name, gap);
  // The middle of a line may lie behind a box. On the line itself the second press of a double click would hit the bin.
  const hasControls = isPointed || isMenuOpen || (isClicked && !isHovered);
  if (!name && !isHovered && !hasControls) return null;
  return (
    <EdgeLabelRenderer>
      <div
        className="relationship-label nodrag nopan"
        style={{ transform: `translate(-50%, -50%) translate(${x}px, ${y}px)` }}
        onPointerEnter={() => setPointed(true)}
        onPointerLeave={() => setPointed(false)}
      >
        {name && (
          <span
            className={classNames('relationship-name', isAbove && 'is-above', selected && 'font-bold')}
            style={isAbove ? { maxWidth: gap } : undefined}
            title={name}
          >
            {name}
          </span>
        )}
        {hasControls && <EdgeControls lineId={lineId} />}
      </div>
    </EdgeLabelRenderer>
  );
});
