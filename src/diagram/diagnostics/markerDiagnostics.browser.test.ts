/*
 * Runs the installed marker tools in a real page with two lines, one of which refers to a marker
 * that doesn't exist, and checks the reported issues and the limit of the history.
 */
import { expect, test } from 'vitest';
import { installMarkerDiagnostics, type MarkerDiagSnapshot } from './markerDiagnostics';

interface Tools {
  __diagnoseMarkers(): { issues: string[] };
  __getMarkerDiagHistory(): MarkerDiagSnapshot[];
  __clearMarkerDiagHistory(): void;
}

test('a line that names an unknown end is the only one reported; ten snapshots are kept', () => {
  // The good line has one bare and one quoted reference, so both spellings must resolve.
  document.body.innerHTML = `
    <svg id="global-edge-markers"><defs><marker id="known"></marker></defs></svg>
    <svg class="react-flow__edges"><g class="react-flow__edge">
      <path id="good" d="M0 0L9 9" marker-start="url(#known)" marker-end="url('#known')"></path>
      <path id="bad" d="M0 0L9 9" marker-start="url(#known)" marker-end="url(#unknown)"></path>
    </g></svg>`;
  installMarkerDiagnostics();
  const tools = window as unknown as Tools;
  tools.__clearMarkerDiagHistory();
  // Eleven runs are one more than the history holds, so the first snapshot must drop out.
  for (let run = 0; run < 11; run++) {
    expect(tools.__diagnoseMarkers().issues).toEqual([
      '엣지[1] bad: 참조한 End 마커 #unknown 없음 (전염성 버그 후보)',
    ]);
  }
  expect(tools.__getMarkerDiagHistory()).toHaveLength(10);
});
