import { build } from 'vite';

export const CLOUD_FOLDER = 'build/cloud';

/** The stand-in answers for the providers too. */
const SERVICES = {
  GOOGLE_CLIENT_ID: 'kestrova-google',
  GOOGLE_HOST: '/',
  NAVER_CLIENT_ID: 'kestrova-naver',
  NAVER_HOST: '/',
  DEMO_ID: 'demo',
  DEMO_PASSWORD: 'demo',
  NUMBERING_SYSTEM: 'kestrova',
  SUPPORT_PHONE: '02-000-0000',
  SUPPORT_MAIL: 'help@kestrova.test',
  PRIVACY_MAIL: 'privacy@kestrova.test',
};

/** Builds the server edition of the page into `outDir`. @param {string} outDir */
export async function buildPage(outDir) {
  await build({
    define: {
      __DEPLOYMENT__: '"cloud"',
      __METRICS_URL__: '"/telemetry/api/client-metrics"',
      __SERVICES__: JSON.stringify(SERVICES),
    },
    base: '/',
    build: { outDir, emptyOutDir: true },
    logLevel: 'error',
  });
}
