/*
 * Finds out why drawn lines lack their end markers, by comparing the references on the paths with
 * the elements in the page. A run inspects the shared marker definitions, turns each path into a
 * record, derives issues from the records, prints the result and appends a snapshot to a history
 * in browser storage. Export, display and clearing work on that stored history alone, so they need
 * an earlier run to have something to show. The functions are reached through the window once the
 * installer has put them there.
 */
import { downloadFile } from '@/core/host/saveFile';
import { browserStorage } from '@/core/storage/browserStorage';

/** Which markers a drawn line names for its ends, and whether the page has them. */
interface EdgeRecord {
  /**
   * Position among the matched paths in document order, counted from 0; it appears in the issue
   * texts.
   */
  index: number;
  edgeId: string;
  className: string;
  isSelected: boolean;
  markerStartAttr: string | null;
  markerEndAttr: string | null;
  /**
   * The id inside the reference, or null when the attribute is missing or doesn't have the form
   * url(#id).
   */
  startId: string | null;
  endId: string | null;
  startMarkerExists: boolean;
  endMarkerExists: boolean;
  startMarkerIsSvg: boolean;
  endMarkerIsSvg: boolean;
  /**
   * The drawing's id, else its class, else "unknown".
   */
  pathSvgId: string;
  pathSvgDetails: Record<string, string | null> | null;
  markerSvgId: string;
  /**
   * Compares the path's drawing with that of the end marker, or of the start marker if no end
   * marker was found; false when neither exists.
   */
  isSameSvg: boolean;
  /**
   * One side above zero is enough, because a level or upright line has a box without height or
   * width.
   */
  isPathVisible: boolean;
  pathRect: { width: number; height: number };
  stroke: string;
  strokeWidth: string;
  display: string;
  visibility: string;
  opacity: string;
}

interface Report {
  summary: {
    totalEdges: number;
    rfEdgesSvgExists: boolean;
    globalMarkerCount: number;
    issueCount: number;
  };
  globalMarkers: { svgExists: boolean; markerCount: number };
  /**
   * The live elements let a developer inspect a line from the returned report; they are taken out
   * before a snapshot is stored.
   */
  edges: (EdgeRecord & { element: Element })[];
  issues: string[];
}

export interface MarkerDiagSnapshot extends Omit<Report, 'edges'> {
  timestamp: string;
  url: string;
  userAgent: string;
  edges: EdgeRecord[];
}

const MAX_SNAPSHOTS = 10;

const LINES = '.react-flow__edge path[id]';

/**
 * On SVG elements className is an object and not a string, so the attribute is read instead.
 */
const classOf = (element: Element): string => element.getAttribute('class') ?? '';
const nameOf = (svg: Element | null | undefined): string => svg?.id || (svg && classOf(svg)) || 'unknown';
/**
 * Both url(#known) and url("#known") give "known". The lazy group leaves a closing quote out of
 * the id, and a value such as "none" gives null.
 */
const idIn = (reference: string | null): string | null =>
  reference?.match(/^url\(["']?#(.+?)["']?\)$/)?.[1] ?? null;

/**
 * Describes the drawing around a path and the way up to it, for example "path > g.react-flow__edge
 * > svg.react-flow__edges".
 */
function describeDrawing(path: Element, svg: Element | null): EdgeRecord['pathSvgDetails'] {
  if (!svg) return null;
  const chain: string[] = [];
  // The drawing itself is still added to the chain; the step after it ends the loop.
  for (
    let element: Element | null = path;
    element;
    element = element === svg ? null : element.parentElement
  ) {
    chain.push([element.tagName, ...element.classList].join('.'));
  }
  const attribute = (name: string) => svg.getAttribute(name);
  return {
    tagName: svg.tagName,
    id: svg.id,
    className: classOf(svg),
    width: attribute('width'),
    height: attribute('height'),
    viewBox: attribute('viewBox'),
    xmlns: attribute('xmlns'),
    parentTagName: svg.parentElement?.tagName ?? null,
    parentClassName: svg.parentElement && classOf(svg.parentElement),
    parentId: svg.parentElement?.id ?? null,
    chain: chain.join(' > '),
  };
}

function inspectLine(path: Element, index: number): EdgeRecord {
  const markerStartAttr = path.getAttribute('marker-start');
  const markerEndAttr = path.getAttribute('marker-end');
  const startId = idIn(markerStartAttr);
  const endId = idIn(markerEndAttr);
  const start = startId ? document.getElementById(startId) : null;
  const end = endId ? document.getElementById(endId) : null;
  const pathSvg = path.closest('svg');
  // The end marker comes first, and the start marker counts only if there is no end marker to look
  // at.
  const markerSvg = (end ?? start)?.closest('svg');
  const { width, height } = path.getBoundingClientRect();
  const { stroke, strokeWidth, display, visibility, opacity } = getComputedStyle(path);
  return {
    index,
    edgeId: path.id,
    className: classOf(path),
    isSelected: !!path.closest('.react-flow__edge.selected'),
    markerStartAttr,
    markerEndAttr,
    startId,
    endId,
    startMarkerExists: !!start,
    endMarkerExists: !!end,
    startMarkerIsSvg: (start as unknown) instanceof SVGElement,
    endMarkerIsSvg: (end as unknown) instanceof SVGElement,
    pathSvgId: nameOf(pathSvg),
    pathSvgDetails: describeDrawing(path, pathSvg),
    markerSvgId: nameOf(markerSvg),
    isSameSvg: !!pathSvg && pathSvg === markerSvg,
    isPathVisible: width > 0 || height > 0,
    pathRect: { width, height },
    stroke,
    strokeWidth,
    display,
    visibility,
    opacity,
  };
}

function issuesOf(edge: EdgeRecord): string[] {
  const line = `엣지[${edge.index}] ${edge.edgeId}`;
  const issues: string[] = [];
  if (!edge.markerStartAttr) issues.push(`${line}: marker-start 속성 없음`);
  if (!edge.markerEndAttr) issues.push(`${line}: marker-end 속성 없음`);
  const ends = [
    { name: 'Start', id: edge.startId, exists: edge.startMarkerExists, isSvg: edge.startMarkerIsSvg },
    { name: 'End', id: edge.endId, exists: edge.endMarkerExists, isSvg: edge.endMarkerIsSvg },
  ];
  for (const { name, id, exists, isSvg } of ends) {
    // A missing attribute has no id and was already reported above, so it isn't reported again as
    // a missing marker.
    if (id && !exists) issues.push(`${line}: 참조한 ${name} 마커 #${id} 없음 (전염성 버그 후보)`);
    if (exists && !isSvg) issues.push(`${line}: ${name} 마커가 SVG 요소가 아님`);
  }
  return issues;
}

/**
 * Whatever is stored in another shape than a list counts as an empty history.
 */
function readHistory(): MarkerDiagSnapshot[] {
  const stored = browserStorage.getRecord('markerDiagHistory');
  return Array.isArray(stored) ? stored : [];
}

function keepSnapshot({ edges, ...report }: Report): void {
  const snapshot: MarkerDiagSnapshot = {
    timestamp: new Date().toISOString(),
    url: location.href,
    userAgent: navigator.userAgent,
    ...report,
    edges: edges.map(({ element: _element, ...edge }) => edge),
  };
  // The newest snapshots stay: with 10 stored, the new one makes 11 and the oldest is cut off.
  const history = [...readHistory(), snapshot].slice(-MAX_SNAPSHOTS);
  // The message below promises a stored snapshot, so it is skipped when storing didn't succeed.
  if (!browserStorage.setRecord('markerDiagHistory', history)) return;
  console.log(
    `[MarkerDiag] 스냅샷 저장됨 (${history.length}/${MAX_SNAPSHOTS}). 다운로드: __exportMarkerDiag()`,
  );
}

function diagnoseMarkers(): Report {
  const definitions = document.getElementById('global-edge-markers');
  const markerCount = definitions?.querySelectorAll('marker').length ?? 0;
  const issues: string[] = [];
  // Without the definitions the count is 0 as well; the else keeps that from being reported twice.
  if (!definitions) issues.push('❌ #global-edge-markers SVG가 DOM에 없음');
  else if (markerCount === 0) issues.push('❌ 전역 마커 정의가 비어있음');

  const edges = Array.from(document.querySelectorAll(LINES), (element, index) => ({
    ...inspectLine(element, index),
    element,
  }));
  // The issues of the lines have to be in the list before the report is built, because the summary
  // takes their count.
  issues.push(...edges.flatMap(issuesOf));
  const report: Report = {
    summary: {
      totalEdges: edges.length,
      rfEdgesSvgExists: !!document.querySelector('.react-flow__edges'),
      globalMarkerCount: markerCount,
      issueCount: issues.length,
    },
    globalMarkers: { svgExists: !!definitions, markerCount },
    edges,
    issues,
  };
  console.group('🔍 Marker Diagnostics');
  console.log(report.summary, report.globalMarkers);
  console.table(edges, ['edgeId', 'startId', 'endId', 'startMarkerExists', 'endMarkerExists', 'stroke']);
  if (issues.length > 0) console.warn(issues);
  else console.log('✅ 이슈 없음');
  console.groupEnd();
  // Comes after the group is closed, so the message about storing stands outside it.
  keepSnapshot(report);
  return report;
}

function exportMarkerDiag(): void {
  const snapshots = readHistory();
  if (snapshots.length === 0) {
    console.warn('[MarkerDiag] 저장된 이력이 없습니다. 먼저 __diagnoseMarkers()를 실행하세요.');
    return;
  }
  const exportedAt = new Date().toISOString();
  // Colons and dots don't suit file names everywhere: 10:20:30.123Z becomes 10-20-30-123Z.
  const fileName = `marker-diagnostics-${exportedAt.replace(/[:.]/g, '-')}.json`;
  const content = JSON.stringify({ exportedAt, count: snapshots.length, snapshots }, null, 2);
  downloadFile(new Blob([content], { type: 'application/json' }), fileName);
  console.log(`📥 ${fileName} 다운로드됨 (${snapshots.length}개 스냅샷)`);
}

function getMarkerDiagHistory(): MarkerDiagSnapshot[] {
  const history = readHistory();
  console.log(`[MarkerDiag] 저장된 스냅샷 ${history.length}개:`, history);
  return history;
}

function clearMarkerDiagHistory(): void {
  browserStorage.remove('markerDiagHistory');
  console.log('[MarkerDiag] 이력 초기화 완료');
}

/** Puts tools on the window that tell why a line shows without its ends. */
export function installMarkerDiagnostics(): void {
  // A repeated call changes nothing and doesn't print the help again.
  if ('__diagnoseMarkers' in window) return;
  Object.assign(window, {
    __diagnoseMarkers: diagnoseMarkers,
    __exportMarkerDiag: exportMarkerDiag,
    __getMarkerDiagHistory: getMarkerDiagHistory,
    __clearMarkerDiagHistory: clearMarkerDiagHistory,
  });
  console.log(
    [
      '[MarkerDiag] 관계선 마커 진단 도구:',
      '  __diagnoseMarkers()        모든 관계선의 마커 검사',
      '  __exportMarkerDiag()       검사 이력을 파일로 저장',
      '  __getMarkerDiagHistory()   검사 이력 보기',
      '  __clearMarkerDiagHistory() 검사 이력 삭제',
      '  DEBUG_MARKERS = true       관계선을 그릴 때마다 마커 기록',
    ].join('\n'),
  );
}
