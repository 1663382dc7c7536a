import { tellUser } from '@/core/bus/tellUser';
import { isDesktopRuntime, type SaveAnswer } from './bridge';

export interface SaveResult {
  saved: boolean;
  /** The user closed the save dialog: nothing was written and nothing went wrong. */
  canceled?: boolean;
  /** Known only in the desktop host. */
  filePath?: string;
}

const EXCEL_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/** Saves JSON text through the host's dialog, or as a download in a plain browser. */
export async function saveJsonFile(content: string, name: string): Promise<SaveResult> {
  const fileName = withEnding(name, '.json');
  const host = isDesktopRuntime() && globalThis.desktopBridge;
  if (host) return askOnce(fileName, () => host.exportJson({ defaultPath: fileName, content }));
  downloadFile(new Blob([content], { type: 'application/json' }), fileName);
  return { saved: true };
}

/** Saves the bytes of a finished .xlsx workbook in the same way. */
export async function saveExcelFile(buffer: Uint8Array<ArrayBuffer>, name: string): Promise<SaveResult> {
  const fileName = withEnding(name, '.xlsx');
  const host = isDesktopRuntime() && globalThis.desktopBridge;
  if (host) return askOnce(fileName, () => host.exportExcel({ defaultPath: fileName, buffer }));
  downloadFile(new Blob([buffer], { type: EXCEL_TYPE }), fileName);
  return { saved: true };
}

/** Saves a file of any other kind in the same way. Its name gets `ending` (".sql") when it lacks it. */
export async function saveFile(content: Blob, name: string, ending: string): Promise<SaveResult> {
  const fileName = withEnding(name, ending);
  const host = isDesktopRuntime() && globalThis.desktopBridge;
  if (host) return askOnce(fileName, () => host.exportFile({ defaultPath: fileName, content }));
  downloadFile(content, fileName);
  return { saved: true };
}

/** Hands `content` to the browser's own download. */
export function downloadFile(content: Blob, fileName: string): void {
  const url = URL.createObjectURL(content);
  const link = document.createElement('a');
  link.href = url;
  link.download = fileName;
  link.click();
  // The browser reads the content after the click has returned.
  setTimeout(() => URL.revokeObjectURL(url), 60_000);
}

/** A model may be called "판매/구매" or "..": here that stays a name and never becomes a path. */
function withEnding(name: string, ending: string): string {
  const safe = name.replace(/[\\/:*?"<>|\p{Cc}]/gu, '_').replace(/^\.+/, (dots) => '_'.repeat(dots.length));
  return safe.endsWith(ending) ? safe : safe + ending;
}

/** Files whose save dialog is open. */
const asking = new Set<string>();

/** Who double-clicks the button wants one file: the second request counts as cancelled. */
async function askOnce(fileName: string, ask: () => Promise<SaveAnswer>): Promise<SaveResult> {
  if (asking.has(fileName)) return { saved: false, canceled: true };
  asking.add(fileName);
  try {
    const result = resultOf(await ask());
    tellOtherName(fileName, result);
    return result;
  } finally {
    asking.delete(fileName);
  }
}

/** Where a name is taken, the browser may offer "orders (1).json": "orders.json" then keeps the older work. */
function tellOtherName(offered: string, { filePath }: SaveResult): void {
  const written = filePath?.split(/[\\/]/).at(-1)?.normalize();
  const name = offered.normalize();
  if (!written || written === name) return;
  // A name that the user hasn't typed himself is overlooked more easily: a warning stays longer.
  const isNumbered = written.replace(/ \(\d+\)(?=\.\w+$)/, '') === name;
  tellUser(`"${written}" 파일로 저장되었습니다.`, isNumbered ? 'warning' : 'info');
}

function resultOf(answer: SaveAnswer): SaveResult {
  if (answer.success) return { saved: true, filePath: answer.filePath };
  if (answer.canceled) return { saved: false, canceled: true };
  throw new Error(answer.error || '파일 저장 실패');
}
