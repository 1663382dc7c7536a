export interface ApiProvider {
  id: string;
  name: string;
  models: string[];
  /** Shown in the empty key field. */
  placeholder: string;
  validatePattern: RegExp;
  /** Where the user gets a key. */
  docsUrl: string;
}

export const API_PROVIDERS = {
  OPENAI: {
    id: 'openai',
    name: 'OpenAI',
    models: ['gpt-4', 'gpt-4-turbo', 'gpt-3.5-turbo'],
    placeholder: 'sk-...',
    validatePattern: /^sk-(?!ant-)[A-Za-z0-9_-]{32,}$/,
    docsUrl: 'https://platform.openai.com/api-keys',
  },
  ANTHROPIC: {
    id: 'anthropic',
    name: 'Anthropic (Claude)',
    models: ['claude-3-opus', 'claude-3-sonnet', 'claude-3-haiku'],
    placeholder: 'sk-ant-...',
    validatePattern: /^sk-ant-[A-Za-z0-9_-]{32,}$/,
    docsUrl: 'https://console.anthropic.com/settings/keys',
  },
  DEEPSEEK: {
    id: 'deepseek',
    name: 'DeepSeek',
    models: ['deepseek-chat', 'deepseek-coder'],
    placeholder: 'sk-...',
    validatePattern: /^sk-[A-Za-z0-9]{32,}$/,
    docsUrl: 'https://platform.deepseek.com/api_keys',
  },
  GOOGLE: {
    id: 'google',
    name: 'Google (Gemini)',
    models: ['gemini-pro', 'gemini-pro-vision'],
    placeholder: 'AIza...',
    validatePattern: /^AIza[A-Za-z0-9_-]{35,}$/,
    docsUrl: 'https://aistudio.google.com/app/apikey',
  },
} satisfies Record<string, ApiProvider>;

export const getAvailableProviders = (): ApiProvider[] => Object.values(API_PROVIDERS);

export const findProvider = (id: string): ApiProvider | undefined =>
  getAvailableProviders().find((provider) => provider.id === id);

const PROVIDER_OF_MODEL = new Map([
  ['deepseek', 'deepseek'],
  ['claude', 'anthropic'],
  ['gpt-4', 'openai'],
  ['gpt-3.5-turbo', 'openai'],
  ['gemini', 'google'],
]);

export const providerOfModel = (modelType: string): string => PROVIDER_OF_MODEL.get(modelType) ?? modelType;

/** Whether `key` looks like one of the provider's. */
export function validateApiKey(providerId: string, key: string): boolean {
  return findProvider(providerId)?.validatePattern.test(key) ?? key.length >= 20;
}
