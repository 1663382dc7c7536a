/**
 * Runs `work` when the user may not come back: before the page is closed or loaded again, and when it goes out
 * of sight. What is written only then, while the page is taken down, may never reach the disk. Work that
 * `isFirst` runs before the others. Gives back how to stop it.
 */
export function whenLeaving(work: () => void, isFirst = false): () => void {
  const listen = () => {
    if (document.visibilityState === 'hidden') work();
  };
  window.addEventListener('beforeunload', work, isFirst);
  document.addEventListener('visibilitychange', listen, isFirst);
  return () => {
    window.removeEventListener('beforeunload', work, isFirst);
    document.removeEventListener('visibilitychange', listen, isFirst);
  };
}
