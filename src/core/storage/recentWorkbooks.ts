import { browserStorage } from './browserStorage';

/** A workbook that models were imported from. Only the user can give access to the file again. */
export interface RecentWorkbook {
  name: string;
  size: number;
  lastModified: number;
  /** When it was imported. */
  timestamp: number;
}

const MOST = 5;

/** The last workbooks imported, newest first. */
export const recentWorkbooks = {
  read(): RecentWorkbook[] {
    const stored = browserStorage.getRecord('excel-import-recent-files');
    return Array.isArray(stored) ? stored.filter((entry) => typeof entry?.name === 'string') : [];
  },

  add({ name, size, lastModified }: File): void {
    const others = recentWorkbooks.read().filter((entry) => entry.name !== name);
    const list = [{ name, size, lastModified, timestamp: Date.now() }, ...others].slice(0, MOST);
    browserStorage.setRecord('excel-import-recent-files', list);
  },
};
