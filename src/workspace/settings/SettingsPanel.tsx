/*
 * Shows the settings drawer, with a menu built from the list of pages on one side and the chosen
 * page on the other. Whether it is open and which page is chosen live in the settings slice, so
 * menu clicks and the event from other screens both work by dispatching. The panel has to be
 * mounted, even while closed, for the event to be heard.
 */
import './settings.css';
import { Suspense } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { closeSettings, openSettings, setSelectedMenu } from '@/core/state/settingsSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { Blank, classNames, Drawer } from '@/ui/kit';
import { SETTINGS_PAGES } from './settingsPages';

/**
 * A Set keeps the order of first appearance, so the groups follow the list of pages and each title
 * occurs once.
 */
const GROUPS = [...new Set(SETTINGS_PAGES.map((page) => page.groupTitle))];

/** Which page holds what an analysis window calls its criteria. */
const PAGE_OF_TAB: Record<string, string> = {
  namingRule: 'standardInvestigation',
  word: 'standardInvestigation',
  term: 'standardInvestigation',
  domain: 'standardInvestigation',
  standardAnalysis: 'standardInvestigation',
  analysisRuleset: 'analysisRuleset',
};

/** The settings drawer: a menu of pages beside the one chosen. Any screen can open it on a page. */
export function SettingsPanel() {
  const { isOpen, selectedMenu } = useAppSelector((state) => state.settings);
  // Becomes part of the page's React key only for pages in the group of model settings, which
  // therefore start over when the model changes. For pages of other groups that part is the fixed
  // text "false", and they keep their state.
  const modelKey = useAppSelector((state) => state.base.common.modelInfo.key);
  const dispatch = useAppDispatch();
  // Undefined for a key that no page has; the drawer then shows a blank that names the key.
  const selected = SETTINGS_PAGES.find((page) => page.key === selectedMenu);
  const close = () => dispatch(closeSettings());
  // The tab "word" opens standardInvestigation. A missing target, a missing tab and an unknown tab
  // all fall back to saveOption.
  useEvent('OPEN-MODEL-CONFIG', (target) =>
    dispatch(openSettings({ menu: PAGE_OF_TAB[target?.tab ?? ''] ?? 'saveOption' })),
  );

  return (
    <Drawer
      title="설정"
      placement="left"
      width="min(1000px, 100vw)"
      isOpen={isOpen}
      onClose={close}
      onRequestClose={close}
    >
      <div className="flex h-full gap-6">
        <nav className="w-44 shrink-0 overflow-y-auto border-e border-gray-200 pe-3 dark:border-gray-600">
          {GROUPS.map((group) => (
            <div key={group} className="mb-3">
              <h6 className="px-2 py-1.5 text-xs text-quiet">{group}</h6>
              {SETTINGS_PAGES.filter((page) => page.groupTitle === group).map((page) => (
                <button
                  key={page.key}
                  type="button"
                  title={page.description}
                  aria-current={page === selected || undefined}
                  className={classNames('settings-item', page === selected && 'settings-item-active')}
                  onClick={() => dispatch(setSelectedMenu(page.key))}
                >
                  <page.icon size={16} aria-hidden />
                  {page.label}
                </button>
              ))}
            </div>
          ))}
        </nav>
        <div className="settings-page">
          {selected ? (
            <Suspense>
              {/* What is begun for a model ends with it: another one may have the very same settings. */}
              <selected.page key={`${selected.key} ${selected.groupTitle === '모델 설정' && modelKey}`} />
            </Suspense>
          ) : (
            <Blank lines={['컨텐츠를 찾을 수 없습니다', `메뉴: ${selectedMenu}`]} />
          )}
        </div>
      </div>
    </Drawer>
  );
}
