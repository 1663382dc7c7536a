import type { DesktopShell } from './DesktopShell';
import type { Logger } from './Logger';

const APP_NAME = 'Kestrova(beta,프리웨어)';

/** Opens the application's one window and writes to the log what happens to it. */
export async function showWindow(
  shell: DesktopShell,
  logger: Logger,
  { heapMb, configPath }: { heapMb: number; configPath: string },
): Promise<void> {
  shell.on('gone', ({ reason, exitCode }) => {
    logger.error(`Renderer process gone: reason=${reason}, exitCode=${exitCode}`);
    const text = [
      '렌더러가 비정상 종료되었습니다.',
      `사유: ${reason}`,
      '',
      `로그: ${logger.getLogsDir()}`,
      `설정: ${configPath}`,
    ].join('\n');
    shell
      .errorBox('렌더러 프로세스 종료', text)
      .then(() => shell.reload())
      .catch((error) => logger.warn('오류 창 표시 실패', error));
  });
  shell.on('unresponsive', () =>
    logger.warn('Renderer unresponsive (응답 없음) — 대규모 모델 처리 중일 수 있음'),
  );
  shell.on('responsive', () => logger.info('Renderer responsive (응답 복귀)'));
  shell.on('console', ({ text, source, line }) =>
    logger.warn(`[Renderer Console] ${text} (${source}:${line})`),
  );

  const { heapLimitMb } = await shell.open({
    title: APP_NAME,
    width: 1400,
    height: 900,
    minWidth: 1024,
    minHeight: 768,
    heapMb,
  });
  logger.info(`힙 한도: 설정 ${heapMb} MB, 실제 ${heapLimitMb} MB`);
  if (heapLimitMb < heapMb) logger.warn(`브라우저가 허용하는 힙 한도는 ${heapLimitMb} MB까지입니다.`);
}
