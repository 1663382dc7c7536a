/*
 * Shows the settings by which summaries become entities, as `readSummarySettings` finds them for
 * the model on show, with a button that opens the analysis rules where they are changed. Nothing
 * is edited here.
 */
import { openSettings } from '@/core/state/settingsSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { Button } from '@/ui/kit';
import { readSummarySettings } from './readSummarySettings';

/**
 * Any type without an entry here is shown as '대표', so a new type needs its label added.
 */
const TYPES: Record<string, string | undefined> = { merge: '통합', abstract: '추상화' };

/** How summaries become entities, and where that is changed. */
export function SettingsStrip() {
  const dispatch = useAppDispatch();
  const modelConfig = useAppSelector((state) => state.base.common.modelInfo.modelConfig);
  const { summaryType, maxAttributeCount, entityPrefix } = readSummarySettings(modelConfig);
  return (
    <p className="flex flex-wrap items-center gap-x-4">
      <span>{TYPES[summaryType] ?? '대표'}</span>
      <span>최대 {maxAttributeCount}개</span>
      <span>PREFIX: {entityPrefix || '없음'}</span>
      <Button size="xs" variant="plain" onClick={() => dispatch(openSettings({ menu: 'analysisRuleset' }))}>
        분석 기준에서 변경 →
      </Button>
    </p>
  );
}
