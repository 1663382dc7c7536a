/** Date and time where the user is: "2026-05-23 14:05". */
export function localTime(now = new Date()): string {
  // Swedish dates begin with the year, and the time follows.
  return now.toLocaleString('sv').slice(0, 16);
}
