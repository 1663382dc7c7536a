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

/** Address of a picture or font of the page: the desktop page may be opened from anywhere. */
export const assetUrl = (path: string): string => (config.isStandalone ? './' : '/') + path;
