import type { EdgeTypes } from '@xyflow/react';
import { useEvent } from '@/core/bus/useEvent';
import { useAppSelector } from '@/core/state/store';
import { TestScenarioPanel } from '@/diagram/testMode/TestScenarioPanel';
import { LoadingOverlay } from '@/ui/kit';
import { DeleteDialogs } from './DeleteDialogs';
import { FlowCanvas } from './FlowCanvas';
import { StartupModelDialog } from './StartupModelDialog';
import { showMessage } from './showMessage';

/** How far models have come on their way from or to the server. */
function TransferOverlays() {
  const loading = useAppSelector((state) => state.base.common.isModelLoading);
  const saving = useAppSelector((state) => state.base.common.isSaving);
  const loaded = useAppSelector((state) => state.base.common.modelLoadingProgress);
  const saved = useAppSelector((state) => state.base.common.savingProgress);
  return (
    <>
      <LoadingOverlay loading={loading} message="클라우드에서 불러오는 중..." progress={loaded} />
      <LoadingOverlay loading={saving} message="클라우드에 저장 중..." progress={saved} />
    </>
  );
}

/** The diagram with its dialogs. */
export function DiagramCanvas({ edgeTypes }: { edgeTypes: EdgeTypes }) {
  const hasWork = useAppSelector(
    ({ base: { common } }) => common.persistLoaded || common.modelInfo.modelName !== '',
  );
  useEvent('SHOW-MSG', showMessage);
  return (
    <>
      {hasWork ? <FlowCanvas edgeTypes={edgeTypes} /> : <StartupModelDialog guidePopupClosed />}
      <DeleteDialogs />
      <TestScenarioPanel />
      <TransferOverlays />
    </>
  );
}
