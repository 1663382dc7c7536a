/*
 * Lists the rows of the community menu as data: three run an imported function, the other three
 * carry a dialog that is loaded lazily, and a divider keeps published models apart from sharing.
 */
import { Globe, Search, Share2, Table2, UserPlus, Users } from 'lucide-react';
import { lazyPart } from '@/ui/lazyPart';
import { MAKERS, type MenuEntry } from './command';
import { askToPublish, searchPublicModels, shareModel } from './communityCommands';

/**
 * Without the rows kept for MAKERS a viewer is left with KVX | SJ GS, so the divider still
 * separates something.
 */
export const communityMenu: readonly MenuEntry[] = [
  {
    code: 'OP',
    label: '모델 공개하기',
    icon: Globe,
    editions: MAKERS,
    run: askToPublish,
  },
  {
    code: 'KVX',
    label: '공개모델 검색',
    icon: Table2,
    run: searchPublicModels,
  },
  'divider',
  {
    code: 'SG',
    label: '공유 그룹 관리',
    icon: Users,
    editions: MAKERS,
    window: lazyPart(() => import('@/collab/groups/manage/ShareGroupManageDialog')),
  },
  {
    code: 'SJ',
    label: '공유그룹 참여',
    icon: UserPlus,
    window: lazyPart(() => import('@/collab/groups/ShareGroupJoinDialog')),
  },
  {
    code: 'GM',
    label: '모델 공유하기',
    icon: Share2,
    editions: MAKERS,
    run: shareModel,
  },
  {
    code: 'GS',
    label: '공유모델 검색',
    icon: Search,
    window: lazyPart(() => import('@/collab/sharing/SharedModelSearchDialog')),
  },
];
