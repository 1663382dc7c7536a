import { appendFileSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';

type Level = 'INFO' | 'WARN' | 'ERROR';

/** The daily log in `folder`. Never throws: a log that can't be written must not stop the program. */
export class Logger {
  private hasFolder = false;
  private hasComplained = false;

  constructor(
    private readonly folder: string,
    private readonly now: () => Date = () => new Date(),
  ) {}

  info(message: string, error?: Error): void {
    this.write('INFO', message, error);
  }

  warn(message: string, error?: Error): void {
    this.write('WARN', message, error);
  }

  error(message: string, error?: Error): void {
    this.write('ERROR', message, error);
  }

  /** The folder of the log files, created when needed. */
  getLogsDir(): string {
    if (!this.hasFolder) {
      try {
        mkdirSync(this.folder, { recursive: true });
        this.hasFolder = true;
      } catch (error) {
        this.complain(error);
      }
    }
    return this.folder;
  }

  /** The file of the current UTC day. */
  getLogFile(): string {
    return this.fileOf(this.now());
  }

  private fileOf(time: Date): string {
    return join(this.getLogsDir(), `app-${time.toISOString().slice(0, 10)}.log`);
  }

  private write(level: Level, message: string, error?: Error): void {
    const time = this.now();
    const trace = error ? `\n  ${error.stack || error}` : '';
    const entry = `[${time.toISOString()}] [${level}] ${message}${trace}`;
    if (level === 'ERROR') console.error(entry);
    else console.log(entry);
    try {
      appendFileSync(this.fileOf(time), `${entry}\n`);
    } catch (failure) {
      this.complain(failure);
    }
  }

  /** Once is enough: the entries themselves reach the terminal. */
  private complain(failure: unknown): void {
    if (!this.hasComplained) console.error(`로그를 기록할 수 없습니다: ${(failure as Error).message}`);
    this.hasComplained = true;
  }
}
