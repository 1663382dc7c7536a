import { EventEmitter, once } from 'node:events';
import { constants } from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';
import { answerRequest, type PageSource } from './answerRequest';
import type { BrowserConnection, BrowserEvents } from './BrowserConnection';
import type { ChannelHandler, DesktopShell, ShellEvents, WindowOptions } from './DesktopShell';
import { Heartbeat } from './Heartbeat';
import { blankPage, type LaunchOptions, launchBrowser, type ProcessEnd } from './launchBrowser';
import { BINDING, type PageRequest, pageScript } from './pageScript';
import { saveDownload } from './saveDownload';

/** Can never be found on any network, so nothing but the host can answer for it. */
const PAGE_ORIGIN = 'https://kestrova.invalid';

/** A page or browser that hangs is not waited for any longer. */
const LONGEST_SAVE_MS = 5000;

const PERMISSIONS = [
  'clipboard-read',
  'clipboard-write',
  'local-network-access',
  'loopback-network',
  'local-network',
];

/** Not every system keeps a new window in a screen that is smaller. */
const FIT_TO_SCREEN = `{
  const [width, height] = [Math.min(outerWidth, screen.availWidth), Math.min(outerHeight, screen.availHeight)];
  if (width < outerWidth || height < outerHeight) resizeTo(width, height);
}`;

export type BrowserShellOptions = LaunchOptions & Omit<PageSource, 'origin'>;

interface Page {
  session: string;
  /** Names the window and its main frame alike. */
  targetId: string;
}

/** Shows the application in a window of the installed Chromium-family browser. */
export class BrowserShell extends EventEmitter<ShellEvents> implements DesktopShell {
  private readonly origin: string;
  private readonly handlers = new Map<string, ChannelHandler>();
  /** The script worlds that may use the bridge: those of our own page, not of frames inside it. */
  private readonly trustedContexts = new Set<number>();
  private browser?: BrowserConnection;
  private page?: Page;
  /** The user has closed the window, or the host has. */
  private isClosing = false;

  constructor(private readonly options: BrowserShellOptions) {
    super();
    this.origin = options.devServer ? new URL(options.devServer).origin : PAGE_ORIGIN;
  }

  handle(channel: string, handler: ChannelHandler): void {
    this.handlers.set(channel, handler);
  }

  async open(window: WindowOptions): Promise<{ heapLimitMb: number }> {
    // The page and its worlds may still be those of a browser that is gone.
    this.page = undefined;
    this.trustedContexts.clear();
    const { connection: browser, ended, lastError } = await launchBrowser(this.options, window);
    this.browser = browser;
    const { sessionId: session, targetInfo } = await this.firstPage(browser, lastError);
    this.page = { session, targetId: targetInfo.targetId };
    this.watch(browser, this.page, ended);
    await this.prepare(window);
    await this.evaluate(FIT_TO_SCREEN);
    return { heapLimitMb: await this.heapLimit() };
  }

  async load(): Promise<void> {
    const painted = new Promise<void>((resolve) => {
      this.connection().on('Page.lifecycleEvent', ({ frameId, name }) => {
        if (frameId === this.page?.targetId && name === 'firstPaint') resolve();
      });
    });
    await this.sendToPage('Page.navigate', { url: `${this.origin}/` });
    await painted;
    // Otherwise "back" would lead to the blank page before it.
    await this.sendToPage('Page.resetNavigationHistory');
  }

  saveFile({ name, address }: { name: string; address: string }): Promise<string | undefined> {
    const link = JSON.stringify({ href: address, download: name });
    return saveDownload(this.connection(), address, () =>
      this.evaluate(`Object.assign(document.createElement('a'), ${link}).click()`, true),
    );
  }

  async errorBox(title: string, text: string): Promise<void> {
    await this.sendToPage('Page.navigate', { url: blankPage(title) });
    // An open box stops the page from loading, and without its title the window would bear its address.
    await this.evaluate(
      `document.readyState === 'complete' || new Promise((done) => (onload = () => done()))`,
    );
    await this.evaluate(`alert(${JSON.stringify(`${title}\n\n${text}`)})`);
  }

  async focus(): Promise<void> {
    const browser = this.connection();
    const { windowId, bounds } = await browser.send<{ windowId: number; bounds: { windowState: string } }>(
      'Browser.getWindowForTarget',
      { targetId: this.page?.targetId },
    );
    if (bounds.windowState === 'minimized') {
      await browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
    }
    await this.sendToPage('Page.bringToFront');
  }

  async close(): Promise<void> {
    this.isClosing = true;
    const browser = this.connection();
    if (!this.page) return browser.send('Browser.close');
    // A window closed from here doesn't tell its page beforehand, and what is saved only while it goes may be lost.
    const saved = this.evaluate(`dispatchEvent(new Event('beforeunload'))`).catch(() => {});
    await Promise.race([saved, wait(LONGEST_SAVE_MS)]);
    // The window, not the browser: that one follows. At the end of a session it may have been the first to end, and
    // still writes its last files.
    ignore(browser.send('Target.closeTarget', { targetId: this.page.targetId }));
  }

  private connection(): BrowserConnection {
    if (!this.browser) throw new Error('The window is not open');
    return this.browser;
  }

  private sendToPage<Result>(method: string, params?: object): Promise<Result> {
    return this.connection().send<Result>(method, params, this.page?.session);
  }

  private async evaluate<Result>(expression: string, userGesture = false): Promise<Result> {
    const { result, exceptionDetails } = await this.sendToPage<{
      result: { value: Result };
      exceptionDetails?: { text: string };
    }>('Runtime.evaluate', { expression, userGesture, returnByValue: true, awaitPromise: true });
    if (exceptionDetails) throw new Error(exceptionDetails.text);
    return result.value;
  }

  private heapLimit(): Promise<number> {
    return this.evaluate<number>('Math.round(performance.memory.jsHeapSizeLimit / 1048576)');
  }

  private async firstPage(browser: BrowserConnection, lastError: Promise<string>) {
    const failed = once(browser, 'closed').then(async () => {
      throw new Error(
        [
          `브라우저를 시작하지 못했습니다: ${this.options.browser}`,
          await lastError,
          '다른 브라우저를 쓰려면 환경 변수 KESTROVA_BROWSER에 실행 파일의 경로를 지정하세요.',
        ]
          .filter(Boolean)
          .join('\n'),
      );
    });
    const found = new Promise<BrowserEvents['Target.attachedToTarget'][0]>((resolve) => {
      browser.on('Target.attachedToTarget', (event) => {
        const { type, url, targetId } = event.targetInfo;
        const isWindow = type === 'page' && !url.startsWith('devtools:');
        // Not awaited one by one: each waits for the other.
        if (isWindow && this.page) ignore(browser.send('Target.closeTarget', { targetId }));
        // What a page opens has no address yet.
        if (isWindow && this.page && url) this.emit('address', url);
        ignore(browser.send('Runtime.runIfWaitingForDebugger', {}, event.sessionId));
        if (isWindow) resolve(event);
      });
    });
    ignore(browser.send('Target.setDiscoverTargets', { discover: true }));
    ignore(
      browser.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }),
    );
    return Promise.race([found, failed]);
  }

  private async prepare({ title, minWidth, minHeight }: WindowOptions): Promise<void> {
    const browser = this.connection();
    const source = pageScript({ origin: this.origin, title, minWidth, minHeight });
    // The development server answers for itself, all but the gateway.
    const answered = this.options.devServer ? '/api/*' : '/*';
    await Promise.all([
      this.sendToPage('Page.enable'),
      this.sendToPage('Page.setLifecycleEventsEnabled', { enabled: true }),
      this.sendToPage('Runtime.enable'),
      this.sendToPage('Log.enable'),
      this.sendToPage('Runtime.addBinding', { name: BINDING }),
      this.sendToPage('Page.addScriptToEvaluateOnNewDocument', { source }),
      this.sendToPage('Fetch.enable', {
        patterns: [{ urlPattern: '*', resourceType: 'Document' }, { urlPattern: this.origin + answered }],
      }),
      browser.send('Browser.setDownloadBehavior', { behavior: 'default', eventsEnabled: true }),
      ...PERMISSIONS.map((name) =>
        browser
          .send('Browser.setPermission', {
            permission: { name },
            setting: 'granted',
            origin: this.origin,
          })
          // Older browsers don't know all of them.
          .catch(() => {}),
      ),
    ]);
  }

  private watch(browser: BrowserConnection, page: Page, ended: Promise<ProcessEnd>): void {
    browser.on('Fetch.requestPaused', (event) => ignore(this.answerRequest(event)));

    browser.on('Runtime.executionContextCreated', ({ context }) => {
      const { isDefault, frameId } = context.auxData;
      if (isDefault && frameId === page.targetId && context.origin === this.origin) {
        this.trustedContexts.add(context.id);
      }
    });
    browser.on('Runtime.executionContextDestroyed', (event) => {
      this.trustedContexts.delete(event.executionContextId);
    });
    browser.on('Runtime.executionContextsCleared', () => this.trustedContexts.clear());
    browser.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
      if (this.trustedContexts.has(executionContextId)) ignore(this.answerPage(payload, executionContextId));
    });

    // The browser keeps whatever its messages tell of until it is released: each picture of a diagram left one.
    const release = () => ignore(this.sendToPage('Runtime.releaseObjectGroup', { objectGroup: 'console' }));
    browser.on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
      release();
      if (type !== 'warning' && type !== 'error') return;
      const text = args.map((arg) => arg.description ?? String(arg.value)).join(' ');
      const place = stackTrace?.callFrames[0];
      this.emit('console', { text, source: place?.url ?? '', line: (place?.lineNumber ?? -1) + 1 });
    });
    browser.on('Log.entryAdded', ({ entry: { level, text, url = '', lineNumber = 0 } }) => {
      release();
      if (level === 'warning' || level === 'error')
        this.emit('console', { text, source: url, line: lineNumber });
    });

    const heartbeat = new Heartbeat(
      () => this.evaluate('1'),
      (isResponsive) => this.emit(isResponsive ? 'responsive' : 'unresponsive'),
    );
    browser.on('Page.javascriptDialogOpening', () => heartbeat.pause(true));
    browser.on('Page.javascriptDialogClosed', () => heartbeat.pause(false));

    browser.on('Target.targetCrashed', ({ targetId, status, errorCode }) => {
      if (targetId === page.targetId) {
        this.emit('gone', { reason: status, exitCode: errorCode, hasWindow: true });
      }
    });
    browser.on('Target.targetDestroyed', ({ targetId }) => {
      if (targetId !== page.targetId) return;
      this.isClosing = true;
      // Some systems keep a browser running without windows.
      ignore(browser.send('Browser.close'));
    });
    browser.on('closed', async () => {
      heartbeat.stop();
      const end = await Promise.race([ended, wait(LONGEST_SAVE_MS, undefined)]);
      const exitCode = end?.signal ? 128 + constants.signals[end.signal] : end?.code;
      if (exitCode && !this.isClosing) {
        this.emit('gone', { reason: end?.signal ?? 'crashed', exitCode, hasWindow: false });
      } else {
        this.emit('closed', { isComplete: exitCode === 0 });
      }
    });
  }

  private async answerRequest(event: BrowserEvents['Fetch.requestPaused'][0]): Promise<void> {
    const isMainFrame = event.frameId === this.page?.targetId;
    const { method, params } = await answerRequest(event, isMainFrame, {
      ...this.options,
      origin: this.origin,
    });
    await this.sendToPage(method, { requestId: event.requestId, ...params });
  }

  private async answerPage(payload: string, executionContextId: number): Promise<void> {
    const { id, channel, argument } = JSON.parse(payload) as PageRequest;
    // The answer must not reach the page of a browser that has taken this one's place meanwhile.
    const session = this.page?.session;
    const answer = await this.handlers.get(channel)?.(argument);
    const call = {
      executionContextId,
      functionDeclaration: '(id, answer) => __hostAnswer(id, answer)',
      arguments: [{ value: id }, { value: answer }],
    };
    await this.connection().send('Runtime.callFunctionOn', call, session);
  }
}

/** The page may change or close at any moment; what was meant for the old one has no meaning any more. */
function ignore(call: Promise<unknown>): void {
  call.catch(() => {});
}
