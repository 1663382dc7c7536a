/*
 * Builds the menu of the settings drawer as a list that joins texts and icon with the component to
 * draw. Some components are imported directly, while others go through lazyPart around a dynamic
 * import. The list is filtered once, when the module is first evaluated, so the edition must be
 * settled by then; a later change would not alter the menu. In a standalone edition the entry for
 * shared groups drops out.
 */
import {
  ArrowRightLeft,
  BookOpenText,
  ChartColumn,
  type LucideIcon,
  Palette,
  Save,
  ScanSearch,
  SpellCheck,
  UserRound,
  Users,
  Workflow,
} from 'lucide-react';
import type { ComponentType } from 'react';
import { getEditionConfig } from '@/core/support/edition';
import { lazyPart } from '@/ui/lazyPart';
import { DiagramSettings } from './DiagramSettings';
import { StatisticsSettings } from './StatisticsSettings';
import { ThemeSettings } from './ThemeSettings';

/**
 * Shared by the three pages that are described by a schema; they differ in the name they pass.
 */
const ModelSettingsPage = lazyPart(() => import('./model/ModelSettingsPage'));

export interface SettingsPage {
  key: string;
  label: string;
  icon: LucideIcon;
  /**
   * A closed set of titles, so a mistyped group fails the type check.
   */
  groupTitle: '모델 설정' | '사용자 설정' | '환경 설정';
  description: string;
  page: ComponentType;
}

/**
 * isCloudOnly stays out of the exported type, as it matters only to the filter below.
 */
const PAGES: (SettingsPage & { isCloudOnly?: boolean })[] = [
  {
    key: 'saveOption',
    label: '저장옵션',
    icon: Save,
    groupTitle: '모델 설정',
    description: '모델 저장 관련 설정',
    // The name is a key of MODEL_SETTINGS. This wrapper is made once with the module; made anew
    // during a render, it would be a new component type to React, which would remount the page and
    // drop its state.
    page: () => <ModelSettingsPage name="saveOption" />,
  },
  {
    key: 'physicalConversion',
    label: '물리전환',
    icon: ArrowRightLeft,
    groupTitle: '모델 설정',
    description: '논리-물리 모델 전환 규칙',
    page: () => <ModelSettingsPage name="physicalConversion" />,
  },
  {
    key: 'standardInterface',
    label: '표준연계',
    icon: BookOpenText,
    groupTitle: '모델 설정',
    description: '표준 데이터 연계 설정',
    page: () => <ModelSettingsPage name="standardInterface" />,
  },
  {
    key: 'analysisRuleset',
    label: '분석기준',
    icon: ScanSearch,
    groupTitle: '모델 설정',
    description: '핵심엔터티, 관계 추정 등 분석 기준',
    page: lazyPart(() => import('@/analysis/criteria/AnalysisCriteriaSettings')),
  },
  {
    key: 'standardInvestigation',
    label: '표준조사기준',
    icon: SpellCheck,
    groupTitle: '모델 설정',
    description: '명칭, 단어, 용어, 도메인 조사 기준',
    page: lazyPart(() => import('@/analysis/criteria/standard/StandardCriteriaSettings')),
  },
  {
    key: 'profile',
    label: '프로파일',
    icon: UserRound,
    groupTitle: '사용자 설정',
    description: '이름, 이메일, 아바타와 비밀번호',
    page: lazyPart(() => import('./ProfileSettings')),
  },
  {
    key: 'shareGroups',
    label: '공유그룹',
    icon: Users,
    groupTitle: '사용자 설정',
    description: '참여 중인 공유그룹 목록',
    isCloudOnly: true,
    page: lazyPart(() => import('@/collab/groups/ShareGroupSettings')),
  },
  {
    key: 'statistics',
    label: '통계',
    icon: ChartColumn,
    groupTitle: '사용자 설정',
    description: '사용자 활동 통계',
    page: StatisticsSettings,
  },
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

/** The pages of the settings drawer, in menu order. */
export const SETTINGS_PAGES: SettingsPage[] = PAGES.filter(
  ({ isCloudOnly }) => !isCloudOnly || !getEditionConfig().isStandalone,
);
