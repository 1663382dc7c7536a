import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Logger } from './Logger';

export interface UserConfig {
  memory: { maxOldSpaceSize: number };
  logging: { level: string };
}

/** With less the page ends before it is on show. */
const LEAST_HEAP_MB = 256;

const DEFAULT_CONFIG: UserConfig = {
  memory: { maxOldSpaceSize: 4096 },
  logging: { level: 'info' },
};

/** Reads "user-config.json" at `path`, or makes it. A damaged file gives the defaults and stays as it is. */
export function loadUserConfig(path: string, logger: Logger): UserConfig {
  if (!existsSync(path)) {
    writeDefaults(path, logger);
    return DEFAULT_CONFIG;
  }
  try {
    const file = recordOf(JSON.parse(readFileSync(path, 'utf8')));
    const config = {
      memory: { ...DEFAULT_CONFIG.memory, ...recordOf(file.memory) },
      logging: { ...DEFAULT_CONFIG.logging, ...recordOf(file.logging) },
    };
    const heap = config.memory.maxOldSpaceSize;
    // The value becomes part of a start-up flag of the browser.
    if (!Number.isSafeInteger(heap) || heap < LEAST_HEAP_MB) {
      logger.warn(`maxOldSpaceSize 값이 올바르지 않아 기본값을 사용합니다: ${JSON.stringify(heap)}`);
      config.memory.maxOldSpaceSize = DEFAULT_CONFIG.memory.maxOldSpaceSize;
    }
    return config;
  } catch (error) {
    logger.warn(`사용자 설정 로드 실패, 기본값 사용: ${(error as Error).message}`);
    return DEFAULT_CONFIG;
  }
}

function writeDefaults(path: string, logger: Logger): void {
  try {
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, JSON.stringify(DEFAULT_CONFIG, null, 2));
    logger.info(`기본 설정 파일 생성: ${path}`);
  } catch (error) {
    logger.warn(`기본 설정 파일 생성 실패: ${(error as Error).message}`);
  }
}

function recordOf(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? { ...value } : {};
}
