import { defineConfig } from 'vite';

/** Builds the host, which Node runs, into one script. */
export default defineConfig({
  build: { ssr: 'desktop/main.ts', outDir: 'build/host', target: 'node20', copyPublicDir: false },
  resolve: { tsconfigPaths: true },
});
