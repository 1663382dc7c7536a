import { FileText } from 'lucide-react';
import type { AssignmentModel } from '@/account/client/shareGroups';
import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { commonActions } from '@/core/state/commonSlice';
import { listModels, store, useAppSelector } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { showModel } from '@/editing/models';
import type { ModelRecord } from '@/model/records/model';
import { classNames } from '@/ui/kit';

const isCopyOf = (id: string) => (model: ModelRecord) =>
  model.openMethod === '공유그룹열기' && model.sourceMdlrmdlId === id;

/** Shows the copy that is open already, or opens one. */
function openSharedModel(mdlrmdlId: string, sharedGroupId: string, sharedAsmtNm: string): void {
  if (!mdlrmdlId) {
    tellUser('모델 ID 가 없어 열 수 없습니다.', 'warning');
    return;
  }
  const known = listModels().find(isCopyOf(mdlrmdlId));
  if (known) {
    store.dispatch(commonActions.noteOnServer({ modelKey: known.key, sharedGroupId, sharedAsmtNm }));
    showModel(known.key);
    return;
  }
  const options = { fromSharedGroup: true, sharedGroupId, sharedAsmtNm };
  EventBus.emit('MODEL-OPEN', [mdlrmdlId], options, (_models, error) => {
    if (!error) return;
    logError('공유 모델 열기 실패:', error);
    tellUser('모델을 열지 못했습니다.', 'warning');
  });
}

interface Props {
  model: AssignmentModel;
  groupId: string;
  task: string;
}

export function SharedModelRow({ model: { mdlrmdlId, modelNm, userKnme }, groupId, task }: Props) {
  const isOpen = useAppSelector((state) =>
    Object.values(state.base.common.multiModelData).some(isCopyOf(mdlrmdlId)),
  );
  const isActive = useAppSelector((state) => isCopyOf(mdlrmdlId)(state.base.common.modelInfo));
  const name = modelNm || mdlrmdlId;
  return (
    <div className={classNames('panel-row', isActive && 'panel-row-active')}>
      <button
        type="button"
        className={classNames('panel-row-name', isOpen && !isActive && 'text-blue-600 dark:text-blue-400')}
        aria-current={isActive || undefined}
        title={`${name}${userKnme ? ` (${userKnme})` : ''}${isOpen ? ' — 열림' : ''}`}
        onClick={() => openSharedModel(mdlrmdlId, groupId, task)}
      >
        <FileText size={15} className="shrink-0 opacity-70" aria-hidden />
        {userKnme && <span className="panel-badge">{userKnme}</span>}
        <span className="truncate">{name}</span>
      </button>
    </div>
  );
}
