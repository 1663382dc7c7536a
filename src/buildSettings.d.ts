/** Fixed when the page is built; see vite.config.ts. */
declare const __APP_VERSION__: string;
declare const __BUILD_TIME__: string;
declare const __EDITION__: 'modeler' | 'developer' | 'viewer';
declare const __DEPLOYMENT__: 'cloud' | 'standalone';
declare const __AGENT_URL__: string;
declare const __METRICS_URL__: string;
