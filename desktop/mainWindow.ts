import type { DesktopShell } from './DesktopShell';
import type { Logger } from './Logger';

const APP_NAME = 'Kestrova(beta,프리웨어)';

/** A window that vanishes sooner would only do so again. */
const SHORTEST_RUN_MS = 60_000;

interface MainWindowOptions {
  heapMb: number;
  configPath: string;
  /** Runs each time before the window opens. False when the stored work was deleted since the last end. */
  prepare: () => boolean;
}

const WORK_IS_GONE = [
  '저장된 작업이 지워졌습니다',
  [
    '열려 있던 모델과 표준사전, 분석 결과를 브라우저가 지웠습니다.',
    '회사 정책에 따라 브라우저가 종료할 때마다 데이터를 지우는 것일 수 있습니다.',
    '',
    '프로그램을 끝내기 전에 모델을 파일로 내보내세요.',
  ].join('\n'),
] as const;

/**
 * Opens the application's one window, and again when it vanishes without having been closed. Writes to the log what
 * happens to it.
 */
export async function showWindow(
  shell: DesktopShell,
  logger: Logger,
  { heapMb, configPath, prepare }: MainWindowOptions,
): Promise<void> {
  let openedAt = 0;
  let hasKeptWork = true;
  const open = async () => {
    try {
      hasKeptWork = prepare();
      openedAt = performance.now();
      return await shell.open({
        title: APP_NAME,
        width: 1400,
        height: 900,
        minWidth: 1024,
        minHeight: 768,
        heapMb,
      });
    } catch (error) {
      logger.error((error as Error).message);
      process.exit(1);
    }
  };

  shell.on('gone', async ({ reason, exitCode, hasWindow }) => {
    logger.error(`Renderer process gone: reason=${reason}, exitCode=${exitCode}`);
    if (!hasWindow) {
      if (performance.now() - openedAt < SHORTEST_RUN_MS) process.exit(1);
      await open();
    }
    const text = [
      '렌더러가 비정상 종료되었습니다.',
      `사유: ${reason}`,
      '',
      `로그: ${logger.getLogsDir()}`,
      `설정: ${configPath}`,
    ].join('\n');
    shell
      .errorBox('렌더러 프로세스 종료', text)
      .then(() => shell.load())
      .catch((error) => logger.warn('오류 창 표시 실패', error));
  });
  shell.on('unresponsive', () =>
    logger.warn('Renderer unresponsive (응답 없음) — 대규모 모델 처리 중일 수 있음'),
  );
  shell.on('responsive', () => logger.info('Renderer responsive (응답 복귀)'));
  shell.on('console', ({ text, source, line }) =>
    logger.warn(`[Renderer Console] ${text} (${source}:${line})`),
  );

  const { heapLimitMb } = await open();
  try {
    if (!hasKeptWork) await shell.errorBox(...WORK_IS_GONE);
    await shell.load();
  } catch (error) {
    // The window has gone meanwhile: its events decide how the program ends.
    return logger.warn('화면을 불러오지 못했습니다.', error as Error);
  }
  logger.info(`힙 한도: 설정 ${heapMb} MB, 실제 ${heapLimitMb} MB`);
  if (heapLimitMb < heapMb) logger.warn(`브라우저가 허용하는 힙 한도는 ${heapLimitMb} MB까지입니다.`);
}
