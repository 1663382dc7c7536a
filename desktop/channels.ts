/*
 * Connects what the page asks for with the parts of the host that do it. Arguments arrive as
 * unknown values, so the handlers that take one narrow it first, through fieldsOf or
 * externalAddress. Failures while saving, reading samples, changing keys or keeping damaged work
 * become answers that the page can show, whereas a failure of loading keys is passed on as a
 * rejection.
 */
import { existsSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type {
  ApiKeyChange,
  SampleModelFile,
  SampleModelsAnswer,
  SaveAnswer,
  SavedApiKey,
} from '@/core/host/bridge';
import type { ApiKeyVault } from './ApiKeyVault';
import type { DesktopShell } from './DesktopShell';
import type { Logger } from './Logger';
import { externalAddress, openExternally } from './openExternally';
import type { WorkFiles } from './WorkFiles';

interface Host {
  shell: DesktopShell;
  logger: Logger;
  sampleFolder: string;
  apiKeys: ApiKeyVault;
  workFiles: WorkFiles;
}

/** Registers everything the page may ask of the host. */
export function registerChannels({ shell, logger, sampleFolder, apiKeys, workFiles }: Host): void {
  shell.handle('export-json', (request) => saveFile(shell, request, 'export.json'));
  shell.handle('export-excel', (request) => saveFile(shell, request, 'export.xlsx'));
  shell.handle('export-file', (request) => saveFile(shell, request, 'export'));
  shell.handle('get-sample-models', () => readSampleModels(sampleFolder));

  // keep() renames the copy that this start has set aside. A second request finds nothing at the
  // old place, so the renaming throws and the page gets undefined in place of a path.
  shell.handle('keep-damaged-work', async () => {
    try {
      return workFiles.keep();
    } catch (error) {
      logger.warn('손상된 파일을 보관하지 못했습니다.', error as Error);
      return undefined;
    }
  });

  shell.handle('load-api-keys', () => apiKeys.load());
  shell.handle('change-api-keys', async (request) => {
    try {
      // A malformed key already throws in readKeyChange, so the vault is not asked to change
      // anything. The `await` keeps a later rejection inside this try as well.
      await apiKeys.change(readKeyChange(request));
      return true;
    } catch (error) {
      logger.warn('API 키를 저장하지 못했습니다.', error as Error);
      return false;
    }
  });

  shell.handle('log-error', async (report) => {
    const { message, stack } = fieldsOf(report);
    const text = typeof message === 'string' ? message : '';
    const error = new Error(text || 'Renderer error');
    // Without a stack of the page, a trace of the host would only mislead.
    error.stack = typeof stack === 'string' && stack ? stack : String(error);
    logger.error(`[Renderer] ${text}`, error);
    return { success: true };
  });

  shell.handle('open-address', async (request) => {
    const address = externalAddress(request);
    if (address) openExternally(address, (error) => logger.warn(`링크 열기 실패: ${address}`, error));
  });
}

/**
 * Anything but 'all' or a list forgets nothing, and list items become strings: [1] gives ['1'].
 * Only a missing `keep` means that no key is to be stored; null has no fields, so readKey throws.
 */
function readKeyChange(request: unknown): ApiKeyChange {
  const { forget, keep } = fieldsOf(request);
  return {
    forget: forget === 'all' ? 'all' : Array.isArray(forget) ? forget.map(String) : [],
    keep: keep === undefined ? undefined : readKey(fieldsOf(keep)),
  };
}

function readKey({ name, key, savedAt, nickname, isPermanent }: Record<string, unknown>): SavedApiKey {
  if (typeof name !== 'string' || typeof key !== 'string') throw new Error('A key needs a name');
  // Only true itself makes a key permanent; 1 or 'true' doesn't.
  return {
    name,
    key,
    savedAt: String(savedAt),
    nickname: String(nickname),
    isPermanent: isPermanent === true,
  };
}

/**
 * Doesn't reject: the page gets a path, `canceled` when the dialog gave no path, or the text of
 * the error.
 */
async function saveFile(shell: DesktopShell, request: unknown, defaultName: string): Promise<SaveAnswer> {
  try {
    const { defaultPath, address } = fieldsOf(request);
    if (typeof address !== 'string') throw new Error('저장할 내용이 없습니다.');
    const name = typeof defaultPath === 'string' && defaultPath ? defaultPath : defaultName;
    const filePath = await shell.saveFile({ name, address });
    return filePath ? { success: true, filePath } : { success: false, canceled: true };
  } catch (error) {
    return { success: false, error: (error as Error).message };
  }
}

async function readSampleModels(folder: string): Promise<SampleModelsAnswer> {
  if (!existsSync(folder)) return { success: true, models: [] };
  try {
    const names = (await readdir(folder)).filter((name) => name.endsWith('.json'));
    // readSampleModel catches its own errors, so one broken file can't make Promise.all reject and
    // hide the others. It yields undefined, which the next line drops.
    const files = await Promise.all(names.map((name) => readSampleModel(folder, name)));
    return { success: true, models: files.filter((file) => file !== undefined) };
  } catch (error) {
    return { success: false, models: [], error: (error as Error).message };
  }
}

async function readSampleModel(folder: string, fileName: string): Promise<SampleModelFile | undefined> {
  const filePath = join(folder, fileName);
  try {
    const data: unknown = JSON.parse(await readFile(filePath, 'utf8'));
    // Any valid JSON is accepted, even null or a number; fieldsOf then finds no `models`, and the
    // file counts as a single model.
    return { fileName, filePath, data, isMultiModel: Array.isArray(fieldsOf(data).models) };
  } catch (error) {
    console.error(`[Samples] ${fileName}:`, (error as Error).message);
    return undefined;
  }
}

/**
 * Lets callers destructure whatever the page or a file holds: null or a plain value gives no
 * fields. Lists pass as objects, and each field still needs a check of its own.
 */
function fieldsOf(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
}
