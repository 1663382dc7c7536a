/*
 * Gives each kind of attached file the icon that stands for it.
 */
import { Database, File as FileMark, FileText, Image, type LucideIcon } from 'lucide-react';
import type { FileKind } from './attachmentRules';

export const FILE_ICONS: Record<FileKind, LucideIcon> = {
  picture: Image,
  sql: Database,
  text: FileText,
  other: FileMark,
};
