/*
 * Lists two pages of the settings drawer as data, each with its menu texts, an icon and the
 * component that draws it. The order of the array is the order of the menu, and both entries share
 * one group title.
 */
import { type LucideIcon, Palette, Workflow } from 'lucide-react';
import type { ComponentType } from 'react';
import { DiagramSettings } from './DiagramSettings';
import { ThemeSettings } from './ThemeSettings';

export interface SettingsPage {
  key: string;
  label: string;
  icon: LucideIcon;
  groupTitle: string;
  description: string;
  page: ComponentType;
}

/** The pages of the settings drawer, in menu order. */
export const SETTINGS_PAGES: SettingsPage[] = [
  {
    key: 'diagram',
    label: '다이어그램',
    icon: Workflow,
    groupTitle: '환경 설정',
    description: 'ERD 다이어그램 표시 설정',
    page: DiagramSettings,
  },
  {
    key: 'theme',
    label: '테마',
    icon: Palette,
    groupTitle: '환경 설정',
    description: '테마 및 외관 설정',
    page: ThemeSettings,
  },
];
