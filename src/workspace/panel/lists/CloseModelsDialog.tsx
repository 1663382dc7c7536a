import { useState } from 'react';
import { useAppSelector } from '@/core/state/store';
import { closeModelsOrStartNew } from '@/editing/models';
import type { ModelRecord } from '@/model/records/model';
import { DangerQuestion } from '@/ui/kit';
import { describeLostWork } from '@/workspace/models/describeLoss';

/** A model, or a project with its models, that waits for the answer. */
export interface Closing {
  /** As the list of models calls it. */
  name: string;
  models: ModelRecord[];
  isProject: boolean;
  /** What their analyses gave and goes with them. */
  lostResults: string;
}

interface Props {
  target: Closing | undefined;
  onClose: () => void;
}

/** Asks before a model or a whole project is closed. */
export function CloseModelsDialog({ target, onClose }: Props) {
  // The texts stay while the dialog fades away.
  const [shown, setShown] = useState(target);
  if (target && target !== shown) setShown(target);
  const openModels = useAppSelector((state) => state.base.common.multiModelData);
  if (!shown) return null;
  const { name, models, isProject, lostResults } = shown;
  const question = isProject
    ? `"${name}" 프로젝트의 ${models.length}개 모델을 모두 닫으시겠습니까?`
    : `정말로 "${name}" 모델을 닫으시겠습니까?`;
  // The assistant, or others who take part, may work on while the question stands.
  const lostWork = describeLostWork(models.map((model) => openModels[model.key] ?? model));

  return (
    <DangerQuestion
      isOpen={!!target}
      title={isProject ? '프로젝트 닫기 확인' : '모델 닫기 확인'}
      message={[question, lostWork, lostResults].filter(Boolean).join('\n')}
      confirmText={isProject ? '모두 닫기' : '닫기'}
      focusCancel={!!lostWork}
      onClose={onClose}
      onConfirm={() => closeModelsOrStartNew(models.map((model) => model.key))}
    />
  );
}
