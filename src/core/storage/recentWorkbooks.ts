import { logError } from '@/core/support/logging';

/** A workbook that models were imported from. Only the user can give access to the file again. */
export interface RecentWorkbook {
  name: string;
  size: number;
  lastModified: number;
  /** When it was imported. */
  timestamp: number;
}

const KEY = 'excel-import-recent-files';
const MOST = 5;

/** The last workbooks imported, newest first. */
export const recentWorkbooks = {
  read(): RecentWorkbook[] {
    try {
      const stored: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]');
      return Array.isArray(stored) ? stored.filter((entry) => typeof entry?.name === 'string') : [];
    } catch (error) {
      logError('[RecentWorkbooks]', error);
      return [];
    }
  },

  add({ name, size, lastModified }: File): void {
    try {
      const others = recentWorkbooks.read().filter((entry) => entry.name !== name);
      const list = [{ name, size, lastModified, timestamp: Date.now() }, ...others].slice(0, MOST);
      localStorage.setItem(KEY, JSON.stringify(list));
    } catch (error) {
      logError('[RecentWorkbooks]', error);
    }
  },

  forget: (): void => localStorage.removeItem(KEY),
};
