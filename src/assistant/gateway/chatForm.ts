import type { ToolSchema } from '@/assistant/tools/records';
import type { ChatHistoryEntry, ModelType, PromptSettings } from './records';

/** One question to a language model. */
export interface ChatQuestion {
  message: string;
  history?: ChatHistoryEntry[];
  modelType: ModelType;
  /** How long the gateway may take. */
  timeoutMs: number;
  settings?: PromptSettings;
  skipCache?: boolean;
  /** What the language model may ask us to do. */
  tools?: ToolSchema[];
  apiKey?: string;
  files?: File[];
}

export function chatForm(question: ChatQuestion): FormData {
  const {
    message,
    history = [],
    modelType,
    timeoutMs,
    settings = {},
    skipCache = settings.skipCache,
    tools = [],
    apiKey,
    files = [],
  } = question;
  const form = new FormData();
  form.append('message', message);
  form.append('history', JSON.stringify(history));
  form.append('modelType', modelType);
  form.append('timeout', String(timeoutMs));
  form.append('promptSettings', JSON.stringify(settings));
  if (skipCache) form.append('skipCache', 'true');
  form.append('clientTools', JSON.stringify(tools));
  if (apiKey) form.append('clientApiKey', apiKey);
  for (const file of files) form.append('files', file);
  return form;
}

/** The form as the log may show it: without the key, and short. */
export function describeForm(form: FormData): string[] {
  return [...form].map(([name, value]) => `${name}: ${describePart(name, value)}`);
}

function describePart(name: string, value: FormDataEntryValue): string {
  if (typeof value !== 'string') return `[파일] ${value.name}`;
  if (name === 'clientApiKey') return '[MASKED]';
  if (name === 'clientTools') return `${JSON.parse(value).length}개 도구`;
  return value.length > 50 ? `${value.slice(0, 50)}...` : value;
}
