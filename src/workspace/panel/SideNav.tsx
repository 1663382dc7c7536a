import './panel.css';
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { setSideNavCollapse } from '@/core/state/themeSlice';
import { SIDE_NAV_COLLAPSED_WIDTH, SIDE_NAV_WIDTH } from '@/ui/kit';
import { EntityList } from './EntityList';
import { OpenModelList } from './OpenModelList';
import { PanelSearch } from './PanelSearch';

/** The column at the right edge. Narrow windows leave its room to the diagram. */
export function SideNav() {
  const isCollapsed = useAppSelector((state) => state.theme.layout.sideNavCollapse);
  const dispatch = useAppDispatch();
  const Arrow = isCollapsed ? ChevronLeft : ChevronRight;
  return (
    <aside
      className="side-nav max-md:hidden"
      style={{ width: isCollapsed ? SIDE_NAV_COLLAPSED_WIDTH : SIDE_NAV_WIDTH }}
    >
      <button
        type="button"
        className="side-nav-collapse"
        aria-label={isCollapsed ? '패널 펼치기' : '패널 접기'}
        aria-expanded={!isCollapsed}
        onClick={() => dispatch(setSideNavCollapse(!isCollapsed))}
      >
        <Arrow size={16} aria-hidden />
      </button>
      {!isCollapsed && <PanelContent />}
    </aside>
  );
}

function PanelContent() {
  const [searchText, setSearchText] = useState('');
  return (
    <div className="flex h-full flex-col px-2">
      <PanelSearch text={searchText} onType={setSearchText} />
      {!searchText.trim() && (
        <>
          <div className="max-h-1/2 shrink-0 overflow-y-auto pb-2">
            <OpenModelList />
          </div>
          <div className="min-h-0 flex-1 border-t border-gray-200 dark:border-gray-700">
            <EntityList />
          </div>
        </>
      )}
    </div>
  );
}
