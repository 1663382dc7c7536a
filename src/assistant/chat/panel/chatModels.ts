/** The language models to choose from. */
export const CHAT_MODELS = [
  { value: 'deepseek', label: 'DeepSeek v3', mark: 'DS', name: 'DeepSeek' },
  { value: 'claude', label: 'Claude AI', mark: 'CL', name: 'Claude' },
];

/** How long the gateway may take. */
export const TIMEOUTS = [
  { value: 30_000, label: '30초' },
  { value: 60_000, label: '60초' },
  { value: 300_000, label: '5분' },
];
