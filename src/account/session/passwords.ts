import { API_PREFIX, postToAccounts } from '@/account/client/askAccounts';
import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';

/** Whether the server says that it was done. */
async function ask(path: string, body: object): Promise<boolean> {
  const response = await postToAccounts(API_PREFIX + path, body);
  const reply: unknown = await response.json().catch(() => undefined);
  const fields = isRecord(reply) ? reply : {};
  if (response.ok) return !!fields.data || fields.success === true;
  throw new UserError(
    typeof fields.message === 'string' && fields.message
      ? fields.message
      : `Request failed with status code ${response.status}`,
  );
}

/** Asks for a mail with a link that leads to a new password. */
export const postForgotPassword = (email: string): Promise<boolean> => ask('/forgot-password', { email });

/** Whose password it is the server knows by the link that led here. */
export const postResetPassword = (password: string): Promise<boolean> => ask('/reset-password', { password });
