import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { SampleModelFile, SampleModelsAnswer, SaveAnswer } from '@/core/host/bridge';
import type { DesktopShell } from './DesktopShell';
import type { Logger } from './Logger';
import { externalAddress, openExternally } from './openExternally';

/** Registers everything the page may ask of the host. */
export function registerChannels(shell: DesktopShell, logger: Logger, sampleFolder: string): void {
  shell.handle('export-json', (request) => {
    const { defaultPath, content } = fieldsOf(request);
    return saveFile(shell, 'json', defaultPath, typeof content === 'string' ? content : undefined);
  });

  shell.handle('export-excel', (request) => {
    const { defaultPath, buffer } = fieldsOf(request);
    return saveFile(shell, 'xlsx', defaultPath, buffer instanceof Uint8Array ? buffer : undefined);
  });

  shell.handle('get-sample-models', () => readSampleModels(sampleFolder));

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

async function saveFile(
  shell: DesktopShell,
  extension: string,
  name: unknown,
  content: string | Uint8Array | undefined,
): Promise<SaveAnswer> {
  try {
    if (content === undefined) throw new Error('저장할 내용이 없습니다.');
    const suggested = typeof name === 'string' && name ? name : `export.${extension}`;
    const filePath = await shell.chooseSavePath({ name: suggested, extension });
    if (!filePath) return { success: false, canceled: true };
    await replaceFile(filePath, content);
    return { success: true, filePath };
  } catch (error) {
    return { success: false, error: (error as Error).message };
  }
}

/** Writes beside the file and renames, so that a full disk leaves no half-written file. */
async function replaceFile(path: string, content: string | Uint8Array): Promise<void> {
  // A name of its own: one made from a long file name would be too long.
  const draft = join(dirname(path), `.${randomUUID()}.tmp`);
  try {
    await writeFile(draft, content, { flush: true });
    await rename(draft, path);
  } catch (error) {
    await rm(draft, { force: true });
    throw error;
  }
}

async function readSampleModels(folder: string): Promise<SampleModelsAnswer> {
  if (!existsSync(folder)) return { success: true, models: [] };
  try {
    const names = (await readdir(folder)).filter((name) => name.endsWith('.json'));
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
    return { fileName, filePath, data, isMultiModel: Array.isArray(fieldsOf(data).models) };
  } catch (error) {
    console.error(`[Samples] ${fileName}:`, (error as Error).message);
    return undefined;
  }
}

function fieldsOf(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
}
