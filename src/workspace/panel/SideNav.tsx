import './panel.css';
import { ChevronDown, ChevronLeft, ChevronRight, ChevronUp } from 'lucide-react';
import { Activity, useRef, useState } from 'react';
import { commonActions } from '@/core/state/commonSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { setSideNavCollapse } from '@/core/state/themeSlice';
import { SIDE_NAV_COLLAPSED_WIDTH, SIDE_NAV_WIDTH, Tabs } from '@/ui/kit';
import { Inspector } from './inspector/Inspector';
import { EntityList } from './lists/EntityList';
import { OpenModelList } from './lists/OpenModelList';
import { ParticipationBadge } from './lists/ParticipationBadge';
import { PanelSearch } from './search/PanelSearch';
import { SearchHits } from './search/SearchHits';
import { ShareGroupTree } from './shareGroups/ShareGroupTree';

/** The column at the right edge. Narrow windows leave its room to the diagram. */
export function SideNav() {
  const isCollapsed = useAppSelector((state) => state.theme.layout.sideNavCollapse);
  const dispatch = useAppDispatch();
  const Arrow = isCollapsed ? ChevronLeft : ChevronRight;
  return (
    <aside className="side-nav" style={{ width: isCollapsed ? SIDE_NAV_COLLAPSED_WIDTH : SIDE_NAV_WIDTH }}>
      <button
        type="button"
        className="side-nav-collapse"
        data-leaves-keys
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
  const searchField = useRef<HTMLInputElement>(null);
  const isSearching = !!searchText.trim();
  // The button goes with the text: the next Backspace would be for the entity that was found.
  const clearSearch = () => {
    setSearchText('');
    searchField.current?.focus();
  };
  return (
    <div className="flex h-full flex-col px-2">
      <PanelSearch field={searchField} text={searchText} onType={setSearchText} onClear={clearSearch} />
      {isSearching && (
        // The place of the lists, also before there is anything to show.
        <div className="panel-lists">
          <SearchHits text={searchText} onClear={clearSearch} />
        </div>
      )}
      {/* Behind a search the lists keep their tab, and the projects that are unfolded. */}
      <Activity mode={isSearching ? 'hidden' : 'visible'}>
        <div className="panel-lists">
          <ModelTabs />
          <div className="min-h-0 flex-1 border-t border-gray-200 dark:border-gray-700">
            <EntityList />
          </div>
        </div>
      </Activity>
      <Details />
    </div>
  );
}

/** The user's own models, or those that others share with him. */
function ModelTabs() {
  return (
    <Tabs defaultValue="myModels" className="panel-models">
      <Tabs.TabList className="panel-tabs">
        <Tabs.TabNav value="myModels">내 모델</Tabs.TabNav>
        <Tabs.TabNav value="shareGroups">공유그룹</Tabs.TabNav>
        <span className="ms-auto">
          <ParticipationBadge />
        </span>
      </Tabs.TabList>
      <Tabs.TabContent value="myModels" className="overflow-y-auto pb-2">
        <OpenModelList />
      </Tabs.TabContent>
      <Tabs.TabContent value="shareGroups" className="overflow-y-auto pb-2">
        <ShareGroupTree />
      </Tabs.TabContent>
    </Tabs>
  );
}

/** The details of what was clicked last, under a bar that opens and closes them. */
function Details() {
  const dispatch = useAppDispatch();
  const isOpen = useAppSelector((state) => state.base.common.isDetailVisible);
  const label = isOpen ? '상세닫기' : '상세열기';
  const Chevron = isOpen ? ChevronDown : ChevronUp;
  return (
    <>
      <button
        type="button"
        className="detail-toggle"
        aria-label={label}
        aria-expanded={isOpen}
        onClick={() => dispatch(commonActions.toggleDetailVisibility())}
      >
        <Chevron size={16} aria-hidden />
        <span>{label}</span>
      </button>
      {isOpen && (
        <section aria-label="상세" className="detail-area">
          <Inspector />
        </section>
      )}
    </>
  );
}
