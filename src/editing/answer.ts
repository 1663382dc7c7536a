/** What a function that changes a model tells its caller. */
export type Answer<Done extends object = object> = ({ isDone: true; isAsking: boolean } & Done) | Refused;

export interface Refused {
  isDone: false;
  /** In Korean, fit for the user. */
  reason: string;
}

export const refuse = (reason: string): Refused => ({ isDone: false, reason });

/** `isAsking`: a question about keys is open, and its answer may still change what was done. */
export const done = <Done extends object>(result: Done, isAsking = false) => ({
  isDone: true as const,
  isAsking,
  ...result,
});
