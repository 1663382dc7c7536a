/** Fixed when the page is built; see vite.config.ts. */
declare const __APP_VERSION__: string;
declare const __BUILD_TIME__: string;
declare const __EDITION__: 'modeler' | 'developer' | 'viewer';
declare const __DEPLOYMENT__: 'cloud' | 'standalone';
declare const __AGENT_URL__: string;
declare const __METRICS_URL__: string;
/** What the server edition knows of the services and people around it. Empty: there is none. */
declare const __SERVICES__: Record<
  | 'GOOGLE_CLIENT_ID'
  | 'GOOGLE_HOST'
  | 'NAVER_CLIENT_ID'
  | 'NAVER_HOST'
  | 'DEMO_ID'
  | 'DEMO_PASSWORD'
  | 'NUMBERING_SYSTEM'
  | 'SUPPORT_PHONE'
  | 'SUPPORT_MAIL'
  | 'PRIVACY_MAIL',
  string
>;
