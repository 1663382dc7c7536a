import { useState } from 'react';
import { useAppSelector } from '@/core/state/store';
import { RelationshipDialogs } from '@/diagram/relationships/RelationshipDialogs';
import { TestScenarioPanel } from '@/diagram/testMode/TestScenarioPanel';
import { LoadingOverlay } from '@/ui/kit';
import { DeleteDialogs } from './DeleteDialogs';
import { FlowCanvas } from './FlowCanvas';
import { StartupModelDialog } from './StartupModelDialog';
import { useComputedGeometry } from './useComputedGeometry';

/** How far models have come on their way from or to the server. */
function TransferOverlays() {
  const loading = useAppSelector((state) => state.base.common.isModelLoading);
  const saving = useAppSelector((state) => state.base.common.isSaving);
  const loaded = useAppSelector((state) => state.base.common.modelLoadingProgress);
  const saved = useAppSelector((state) => state.base.common.savingProgress);
  // Only models of the server are counted on their way; files are here already.
  const message = loaded.total > 0 ? '클라우드에서 불러오는 중...' : '불러오는 중...';
  return (
    <>
      <LoadingOverlay loading={loading} message={message} progress={loaded} />
      <LoadingOverlay loading={saving} message="클라우드에 저장 중..." progress={saved} />
    </>
  );
}

/** Whether the start has ended without a model. Later, a user who closes them all knows his way. */
function useNeedsGreeting(): boolean {
  const isStarted = useAppSelector((state) => state.base.common.persistLoaded);
  const hasModel = useAppSelector((state) => state.base.common.modelInfo.key !== '');
  const [hadModel, setHadModel] = useState(hasModel);
  if (hasModel && !hadModel) setHadModel(true);
  return isStarted && !hasModel && !hadModel;
}

/** The diagram with its dialogs. */
export function DiagramCanvas() {
  useComputedGeometry();
  const needsGreeting = useNeedsGreeting();
  return (
    <>
      <FlowCanvas />
      {needsGreeting && <StartupModelDialog />}
      <DeleteDialogs />
      <RelationshipDialogs />
      <TestScenarioPanel />
      <TransferOverlays />
    </>
  );
}
