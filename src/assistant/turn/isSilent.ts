/** What some gateways write when the language model had nothing to say. */
const NOTHING_SAID = 'No content or tool calls found.';

/** True for a reply without a letter, a digit or a picture: there is nothing in it to read. */
export const isSilent = (reply: string): boolean =>
  reply.trim() === NOTHING_SAID || !/[\p{L}\p{N}\p{Extended_Pictographic}]/u.test(reply);
