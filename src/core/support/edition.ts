export type Edition = 'modeler' | 'developer' | 'viewer';
export type Deployment = 'cloud' | 'standalone';

/** Which build this is. */
export interface EditionConfig {
  edition: Edition;
  deployment: Deployment;
  isStandalone: boolean;
}

const config: EditionConfig = {
  edition: __EDITION__,
  deployment: __DEPLOYMENT__,
  isStandalone: __DEPLOYMENT__ === 'standalone',
};

export const getEditionConfig = (): EditionConfig => config;

/** Command codes by the editions that show them. A code that stands nowhere is shown in every edition. */
const MENU_EDITIONS = new Map<string, Edition[]>([
  ...codes(['modeler', 'developer', 'viewer'], 'O S IE EE E REL IR NR UR LD PD MD PC IM PF KVX GS'),
  ...codes(['modeler', 'developer'], 'N CO CS CP ID CA MC DT OP SG GM'),
  ...codes(['modeler', 'viewer'], 'MA CEA RI EC CK ES SI SN SW ST SD QA QI MR ENR ANR RRA'),
  ...codes(['modeler'], 'QM'),
]);

const CLOUD_ONLY_MENUS = new Set(['CO', 'CS', 'CP']);

function codes(editions: Edition[], list: string): [string, Edition[]][] {
  return list.split(' ').map((code) => [code, editions]);
}

/** Whether the command with this code exists for the users of a build. */
export function isMenuVisible(
  shortLabel: string,
  { edition, deployment }: Pick<EditionConfig, 'edition' | 'deployment'> = config,
): boolean {
  if (MENU_EDITIONS.get(shortLabel)?.includes(edition) === false) return false;
  return deployment === 'cloud' || !CLOUD_ONLY_MENUS.has(shortLabel);
}

/** Address of a picture or font of the page: the desktop page may be opened from anywhere. */
export const assetUrl = (path: string): string => (config.isStandalone ? './' : '/') + path;
