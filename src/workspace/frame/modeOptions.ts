/*
 * Holds the choices of five settings, each choice being the value to store with the icon, label
 * and colour that present it. The lists are plain constants; `ToggleOption` ties the values of a
 * list to the type of its setting.
 */
import {
  AlignJustify,
  CircleDashed,
  Database,
  Eye,
  EyeOff,
  Link,
  type LucideIcon,
  Route,
  Rows3,
  Type,
  Unlink,
} from 'lucide-react';
import type { ViewMode } from '@/model/layout/boxSize';
import type { RelType } from '@/model/records/edges';

export interface ToggleOption<Value> {
  value: Value;
  icon: LucideIcon;
  label: string;
  color: 'blue' | 'purple' | 'orange' | 'gray';
  /**
   * Set only in `AUTO_ADJUST_OPTIONS`, where it tells the state the option stands for.
   */
  tooltip?: string;
}

export const DIAGRAM_MODE_OPTIONS: ToggleOption<'L' | 'P'>[] = [
  { value: 'L', icon: Type, label: '논리', color: 'blue' },
  { value: 'P', icon: Database, label: '물리', color: 'purple' },
];

export const RELATION_TYPE_OPTIONS: ToggleOption<RelType>[] = [
  { value: 'IR', icon: Link, label: '식별', color: 'blue' },
  { value: 'NR', icon: Unlink, label: '비식별', color: 'purple' },
  { value: 'UR', icon: CircleDashed, label: '미확정', color: 'orange' },
];

export const VIEW_MODE_OPTIONS: ToggleOption<ViewMode>[] = [
  { value: 'detailed', icon: AlignJustify, label: '상세', color: 'blue' },
  { value: 'compact', icon: Rows3, label: '축약', color: 'purple' },
];

export const EDGE_LABEL_OPTIONS: ToggleOption<boolean>[] = [
  { value: true, icon: Eye, label: '표시', color: 'blue' },
  { value: false, icon: EyeOff, label: '숨김', color: 'gray' },
];

/**
 * Both options have the same icon, so only the label, the colour and the tooltip tell them apart.
 */
export const AUTO_ADJUST_OPTIONS: ToggleOption<boolean>[] = [
  {
    value: false,
    icon: Route,
    label: '수동',
    color: 'gray',
    tooltip: '관계선 자동조정 꺼짐',
  },
  {
    value: true,
    icon: Route,
    label: '자동',
    color: 'blue',
    tooltip: '관계선 자동조정 켜짐',
  },
];
