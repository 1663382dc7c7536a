/** An answer that is no plain JSON record. */
export class Reply {
  /** @param {{ status?: number, headers?: Record<string, string>, text?: string }} what */
  constructor({ status = 200, headers = {}, text = '' }) {
    Object.assign(this, { status, headers, text });
  }
}

/** What `refuse` throws. */
export class Refusal extends Error {
  /** @param {number} status @param {string} message */
  constructor(status, message) {
    super(message);
    this.status = status;
  }
}

/** Ends a request that must not be answered. @param {number} status @param {string} message @returns {never} */
export function refuse(status, message) {
  throw new Refusal(status, message);
}
