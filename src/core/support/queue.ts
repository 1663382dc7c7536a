/** Runs one work after the other: each begins when the one before has ended, however it went. */
export class Queue {
  /** Ends with all that is under way or waits for its turn now. */
  whenDone: Promise<void> = Promise.resolve();

  run<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = this.whenDone.then(work);
    // Without the result, which may be big and would stay in memory.
    this.whenDone = result.then(
      () => {},
      () => {},
    );
    return result;
  }
}
