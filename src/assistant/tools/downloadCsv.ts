import { saveFile } from '@/core/host/saveFile';

/** Offers a result of the assistant as a file that bears the date. */
export function downloadCsv(text: string, stem = 'search_results', now = new Date()) {
  const content = new Blob([text], { type: 'text/csv;charset=utf-8;' });
  return saveFile(content, `${stem}_${now.toISOString().slice(0, 10)}`, '.csv');
}
