import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findBrowser } from './desktop/findBrowser.mjs';
import { alias, buildSettings, cacheDir } from './vite.config.ts';

/** Vitest takes entries out of `define`, so each project needs one of its own. */
const shared = () => ({ cacheDir, define: { ...buildSettings }, resolve: { alias } });

/** On a busy machine everything comes later. */
const patience = { testTimeout: 180_000, expect: { poll: { timeout: 30_000 } } };

/** Real windows on a machine that others use too: one late moment is no fault there. */
const retry = process.env.CI ? 1 : 0;

/**
 * Three kinds of test: rules run in Node ("*.test.ts"), screens and storage in a real browser
 * ("*.test.tsx" and "*.browser.test.ts"), and scenes drive the built application ("*.scene.ts").
 */
export default defineConfig({
  test: {
    silent: 'passed-only',
    projects: [
      {
        ...shared(),
        test: {
          name: 'rules',
          ...patience,
          environment: 'node',
          include: ['{src,desktop,test}/**/*.test.ts'],
          exclude: ['**/*.browser.test.ts'],
        },
      },
      {
        ...shared(),
        plugins: [react(), tailwindcss()],
        // Found one by one, libraries would reload the page in the middle of a test.
        optimizeDeps: { entries: ['src/**/*.{ts,tsx}'] },
        test: {
          name: 'screens',
          ...patience,
          retry,
          include: ['src/**/*.test.tsx', 'src/**/*.browser.test.ts'],
          // Sizes, places and what lies over what are those of the real page.
          setupFiles: ['test/emptyStorage.ts', 'src/ui/theme.css'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 1400, height: 900 },
            provider: playwright({ launchOptions: { executablePath: findBrowser() } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        ...shared(),
        test: {
          name: 'scenes',
          ...patience,
          retry,
          include: ['test/scenes/**/*.scene.ts'],
          globalSetup: ['test/scenes/buildOnce.ts'],
          hookTimeout: 60_000,
          isolate: false,
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
