import { expect, test } from 'vitest';
import { maskApiKey } from './maskApiKey';
import { validateApiKey } from './providers';

const KEY = `sk-${'a1B2'.repeat(10)}`;

test.each([
  { key: 'sk-12345678', masked: '****' },
  { key: 'sk-123456789', masked: 'sk-1234...6789' },
  { key: undefined, masked: '****' },
])('$key is shown as $masked', ({ key, masked }) => {
  expect(maskApiKey(key)).toBe(masked);
});

test.each([
  { provider: 'openai', key: KEY, isValid: true },
  { provider: 'openai', key: `sk-proj-${'a_1-'.repeat(10)}`, isValid: true },
  { provider: 'openai', key: `sk-ant-api03-${'a_1-'.repeat(10)}`, isValid: false },
  { provider: 'anthropic', key: `sk-ant-api03-${'a_1-'.repeat(10)}`, isValid: true },
  { provider: 'deepseek', key: KEY, isValid: true },
  { provider: 'deepseek', key: `${KEY}-`, isValid: false },
  { provider: 'anthropic', key: KEY, isValid: false },
  { provider: 'google', key: `AIza${'_'.repeat(35)}`, isValid: true },
  { provider: 'own-server', key: 'x'.repeat(20), isValid: true },
  { provider: 'own-server', key: 'x'.repeat(19), isValid: false },
])('for $provider the form of $key is right: $isValid', ({ provider, key, isValid }) => {
  expect(validateApiKey(provider, key)).toBe(isValid);
});
