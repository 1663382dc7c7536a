/*
 * Renders an SVG of no size that holds a marker for every combination of type, stroke state and
 * line end. Lines refer to these by id, so the ids must come from the same function that the lines
 * use. The SVG has to stay in the page for as long as lines refer to it.
 */
import { memo } from 'react';
import { markerShape } from '@/model/notation/markerShapes';
import {
  EDGE_MARKER_TYPES,
  EDGE_STROKE_STATES,
  type EdgeStrokeState,
  getMarkerId,
  getMarkerRefX,
} from '@/model/notation/markers';
import { useDarkMode } from '@/ui/useDarkMode';

/**
 * Object.keys is typed as plain strings, so the cast restores the state names.
 */
const STATES = Object.keys(EDGE_STROKE_STATES) as EdgeStrokeState[];

/** The line ends, defined once for all lines; a line names the ones it bears. */
export const GlobalEdgeMarkers = memo(function GlobalEdgeMarkers() {
  // The theme is part of each id, so a switch to dark mode defines the markers anew under other
  // ids.
  const [isDark] = useDarkMode();
  return (
    <svg
      id="global-edge-markers"
      aria-hidden="true"
      style={{
        position: 'absolute',
        top: 0,
        left: 0,
        width: 0,
        height: 0,
        overflow: 'visible',
        pointerEvents: 'none',
      }}
    >
      <defs>
        {EDGE_MARKER_TYPES.flatMap((type) =>
          STATES.flatMap((state) =>
            [true, false].map((isStart) => {
              // Built from everything that tells two markers apart, so it serves as the React key
              // as well.
              const id = getMarkerId(type, isStart, state, isDark);
              return (
                <marker
                  key={id}
                  id={id}
                  viewBox="0 0 24 24"
                  markerWidth={24}
                  markerHeight={24}
                  refX={getMarkerRefX(type, isStart)}
                  refY={12}
                  orient="auto"
                  markerUnits="userSpaceOnUse"
                  overflow="visible"
                >
                  <path
                    d={markerShape(type, isStart)}
                    fill="none"
                    stroke={EDGE_STROKE_STATES[state]}
                    strokeWidth={1.5}
                    strokeLinecap="round"
                    strokeLinejoin="round"
                  />
                </marker>
              );
            }),
          ),
        )}
      </defs>
    </svg>
  );
});
