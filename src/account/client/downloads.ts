import { isRecord } from '@/core/support/nested';

const FOLDER = '/zentic/home/downloads/';

/** An installer of the desktop program. */
export interface DownloadFile {
  url: string;
  label: string;
  size: number;
  count: number;
  lastDownloadAt: string;
  description: string;
}

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

function readFile(file: unknown): DownloadFile[] {
  if (!isRecord(file) || !file.exists || !textOf(file.filename)) return [];
  const filename = textOf(file.filename);
  return [
    {
      url: FOLDER + encodeURIComponent(filename),
      label: textOf(file.label) || filename,
      size: Number(file.size) || 0,
      count: Number(file.downloadCount) || 0,
      lastDownloadAt: textOf(file.lastDownloadAt),
      description: textOf(file.description),
    },
  ];
}

/** The installers that the server offers. None when it can't be asked. */
export async function listDownloads(): Promise<{ version: string; files: DownloadFile[] }> {
  try {
    const response = await fetch(`${FOLDER}manifest.json`);
    const manifest: unknown = response.ok ? await response.json() : undefined;
    if (isRecord(manifest) && manifest.available === true && Array.isArray(manifest.files)) {
      return { version: textOf(manifest.version), files: manifest.files.flatMap(readFile) };
    }
  } catch {
    // A page that offers no downloads is as good as ever.
  }
  return { version: '', files: [] };
}
