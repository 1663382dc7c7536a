/**
 * Scales a byte count by powers of 1024 and rounds it into short text.
 */
const UNITS = ['B', 'KB', 'MB', 'GB'];

/** "1.5 KB", "20 MB"; empty for nothing. */
export function formatByteSize(bytes: number | undefined): string {
  if (!bytes) return '';
  // 1536 gives power 1; the cap keeps terabytes in GB.
  const power = Math.min(Math.floor(Math.log(bytes) / Math.log(1024)), UNITS.length - 1);
  const size = bytes / 1024 ** power;
  return `${size.toFixed(size >= 10 ? 0 : 1)} ${UNITS[power]}`;
}
