import { customAlphabet } from 'nanoid';

/** Letters and digits only: ids are joined with "-" and "_" into line ids. */
const generate = customAlphabet('0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz', 21);

export const randomId = (length?: number): string => generate(length);
