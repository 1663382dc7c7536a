/*
 * Lists the rows of the model menu as data, in three groups: new and cloud models, file import and
 * export, and closing and settings. Rows with `run` call a function, the others open a dialog that
 * is loaded lazily. Saving, copying and exporting have `openModel` as their precondition, while
 * opening and importing can start from nothing.
 */
import {
  CloudDownload,
  CloudUpload,
  Copy,
  FileCode2,
  FileDown,
  FilePlus2,
  FileText,
  FolderOpen,
  Save,
  Settings2,
  Sheet,
  SquareX,
} from 'lucide-react';
import { openSettings } from '@/core/state/settingsSlice';
import { store } from '@/core/state/store';
import { copyModel } from '@/editing/models';
import { lazyPart } from '@/ui/lazyPart';
import { chooseCloudModels } from '@/workspace/cloud/CloudRequests';
import { saveActiveToServer } from '@/workspace/cloud/saveToServer';
import { chooseForExport } from '@/workspace/models/chooseModels';
import { closeAllModels } from '@/workspace/models/closeAllModels';
import { openModelFile } from '@/workspace/models/openModelFile';
import { MAKERS, type MenuEntry } from './command';
import { openModel } from './needs';

/**
 * A viewer loses the whole first and last group, and both dividers with them: O S IE EE ED. A
 * standalone modeler loses only CO, CS and CP, so N still holds the first divider.
 */
export const modelMenu: readonly MenuEntry[] = [
  {
    code: 'N',
    label: '신규',
    icon: FilePlus2,
    editions: MAKERS,
    window: lazyPart(() => import('@/workspace/models/NewModelDialog')),
  },
  {
    code: 'CO',
    label: '클라우드 열기',
    icon: CloudDownload,
    editions: MAKERS,
    isCloudOnly: true,
    run: chooseCloudModels,
  },
  {
    code: 'CS',
    label: '클라우드 저장',
    icon: CloudUpload,
    editions: MAKERS,
    isCloudOnly: true,
    needs: openModel,
    run: saveActiveToServer,
  },
  {
    code: 'CP',
    label: '복제',
    icon: Copy,
    editions: MAKERS,
    isCloudOnly: true,
    needs: openModel,
    // `void` drops what `copyModel` returns, so the caller of `run` gets undefined.
    run: () => void copyModel(),
  },
  'divider',
  {
    code: 'O',
    label: '파일 가져오기',
    icon: FolderOpen,
    run: openModelFile,
  },
  {
    code: 'S',
    label: '파일 내보내기',
    icon: Save,
    needs: openModel,
    // The arrow function supplies the format, which EE sets to excel, and keeps the call from
    // happening while the menu is built.
    run: () => chooseForExport('json'),
  },
  {
    code: 'IE',
    label: '엑셀 가져오기',
    icon: Sheet,
    window: lazyPart(() => import('@/workspace/models/ExcelImportDialog')),
    startsAfresh: true,
  },
  {
    code: 'EE',
    label: '엑셀 내보내기',
    icon: FileDown,
    needs: openModel,
    run: () => chooseForExport('excel'),
  },
  {
    code: 'ID',
    label: 'DDL 가져오기',
    icon: FileCode2,
    editions: MAKERS,
    window: lazyPart(() => import('@/workspace/models/DDLImportDialog')),
    startsAfresh: true,
  },
  {
    code: 'ED',
    label: 'DDL 내보내기',
    icon: FileText,
    needs: openModel,
    window: lazyPart(() => import('@/workspace/models/DDLExportDialog')),
    startsAfresh: true,
  },
  'divider',
  {
    code: 'CA',
    label: '모든 모델 닫기',
    icon: SquareX,
    editions: MAKERS,
    run: closeAllModels,
  },
  {
    code: 'MC',
    label: '모델 설정',
    icon: Settings2,
    editions: MAKERS,
    run: () => store.dispatch(openSettings({ menu: 'saveOption' })),
  },
];
