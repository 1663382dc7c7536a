/** A failure whose message is Korean and may be shown to the user as it stands. */
export class UserError extends Error {
  override name = 'UserError';
}

/** The text to show for `error`: its own when meant for the user, else `fallback`. */
export function messageFor(error: unknown, fallback: string): string {
  return error instanceof UserError ? error.message : fallback;
}

/** What `cause` says itself, whoever it is meant for. */
export const messageOf = (cause: unknown): string =>
  (cause as { message?: string } | null)?.message || String(cause);
