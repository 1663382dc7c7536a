import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import settings from './package.json' with { type: 'json' };

/** Settings of the server edition: set KESTROVA_GOOGLE_HOST and so on. Without one, its button isn't shown. */
const SERVICES = [
  'GOOGLE_CLIENT_ID',
  'GOOGLE_HOST',
  'NAVER_CLIENT_ID',
  'NAVER_HOST',
  'DEMO_ID',
  'DEMO_PASSWORD',
  'NUMBERING_SYSTEM',
  'SUPPORT_PHONE',
  'SUPPORT_MAIL',
  'PRIVACY_MAIL',
];

/**
 * One build is made for one edition ("modeler", "developer", "viewer") and one deployment
 * ("standalone", "cloud"): set KESTROVA_EDITION and KESTROVA_DEPLOYMENT. KESTROVA_AGENT_URL is the address of
 * the service on the user's machine that passes models between people who work on them together, and
 * KESTROVA_METRICS_URL that of the service that takes measurements.
 */
export const buildSettings = {
  __APP_VERSION__: JSON.stringify(settings.version),
  __BUILD_TIME__: JSON.stringify(new Date().toISOString()),
  __EDITION__: JSON.stringify(process.env.KESTROVA_EDITION ?? 'modeler'),
  __DEPLOYMENT__: JSON.stringify(process.env.KESTROVA_DEPLOYMENT ?? 'standalone'),
  __AGENT_URL__: JSON.stringify(process.env.KESTROVA_AGENT_URL ?? ''),
  __METRICS_URL__: JSON.stringify(process.env.KESTROVA_METRICS_URL ?? '/api/client-metrics'),
  __SERVICES__: JSON.stringify(
    Object.fromEntries(SERVICES.map((name) => [name, process.env[`KESTROVA_${name}`] ?? ''])),
  ),
};

/** Leaves the settings beside the page, which a server publishes: `desktop/start.mjs` builds it anew with the same ones. */
const keepSettings: Plugin = {
  name: 'keep-settings',
  writeBundle({ dir }) {
    const kept = ['EDITION', 'DEPLOYMENT', 'AGENT_URL', 'METRICS_URL', ...SERVICES];
    const names = kept.map((name) => `KESTROVA_${name}`);
    writeFileSync(`${dir}-settings.json`, JSON.stringify(process.env, names));
  },
};

export const alias = { '@': fileURLToPath(new URL('./src', import.meta.url)) };

/** Each working copy keeps its own cache, even where several share their installed packages. */
export const cacheDir = 'build/cache';

/** The server that answers the page's requests under "/api/", also in a preview of the built page. */
const gateway = process.env.KESTROVA_GATEWAY;

export default defineConfig({
  cacheDir,
  plugins: [react(), tailwindcss(), keepSettings],
  define: {
    ...buildSettings,
    // Stands in the title of the page.
    'import.meta.env.SHORT_VERSION': JSON.stringify(settings.version.replace(/\.\d+$/, '')),
  },
  resolve: { alias },
  base: process.env.KESTROVA_DEPLOYMENT === 'cloud' ? '/' : './',
  build: {
    outDir: 'build/page',
    chunkSizeWarningLimit: 1500,
    license: { fileName: 'licenses.md' },
    // The PDF writer would load them to turn HTML into pages, which nobody asks of it.
    rolldownOptions: { external: ['canvg', 'dompurify', 'html2canvas'] },
  },
  server: { host: '127.0.0.1', port: 5173, strictPort: true, proxy: gateway ? { '/api/': gateway } : {} },
});
