import { createContext, useContext } from 'react';
import type { ControlSize } from './kitConstants';

/** What every control draws itself by, unless its own properties say otherwise. */
export interface KitConfig {
  themeColor: string;
  /** A step of the ladder 50, 100, 200 … 900. */
  primaryColorLevel: string | number;
  controlSize: ControlSize;
  direction: 'ltr' | 'rtl';
  mode: 'light' | 'dark';
  cardBordered: boolean;
  locale: string;
}

const DEFAULT_CONFIG: KitConfig = {
  themeColor: 'blue',
  primaryColorLevel: 600,
  controlSize: 'sm',
  direction: 'ltr',
  mode: 'light',
  cardBordered: false,
  locale: 'ko',
};

const KitConfigContext = createContext(DEFAULT_CONFIG);

export const KitConfigProvider = KitConfigContext.Provider;

export function useKitConfig(): KitConfig {
  return useContext(KitConfigContext);
}
