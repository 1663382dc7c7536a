const PING_MS = 5000;
const PATIENCE_MS = 10_000;

/** Notices when the page stops answering and when it answers again. */
export class Heartbeat {
  private isPaused = false;
  private isSilent = false;
  private isWaiting = false;
  private readonly timer: NodeJS.Timeout;

  constructor(
    private readonly ping: () => Promise<unknown>,
    private readonly onChange: (isResponsive: boolean) => void,
  ) {
    this.timer = setInterval(() => this.check(), PING_MS);
    this.timer.unref();
  }

  /** An open message box of the page blocks it without anything being wrong. */
  pause(isPaused: boolean): void {
    this.isPaused = isPaused;
  }

  stop(): void {
    clearInterval(this.timer);
  }

  private check(): void {
    if (this.isPaused || this.isWaiting) return;
    this.isWaiting = true;
    const alarm = setTimeout(() => {
      if (this.isPaused) return;
      this.isSilent = true;
      this.onChange(false);
    }, PATIENCE_MS);
    this.ping()
      .then(() => {
        if (this.isSilent) this.onChange(true);
      })
      .catch(() => {})
      .finally(() => {
        clearTimeout(alarm);
        this.isSilent = false;
        this.isWaiting = false;
      });
  }
}
