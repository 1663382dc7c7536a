import { FileText } from 'lucide-react';
import { useMemo } from 'react';
import type { AssignmentModel } from '@/account/client/shareGroups';
import { isSessionExpired, tellFailure } from '@/account/session/serverFailure';
import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { restoreHistory } from '@/core/history/historyStorage';
import { newestStep } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, listModels, store, useAppSelector } from '@/core/state/store';
import { showModel } from '@/editing/models';
import { identityOf, isUnsaved, type ModelRecord } from '@/model/records/model';
import { classNames } from '@/ui/kit';
import { onceNamed } from '@/workspace/panel/onceNamed';

const isCopy = ({ openMethod }: ModelRecord) => openMethod === '공유그룹열기';
const sourceOf = ({ sourceMdlrmdlId }: ModelRecord) => sourceMdlrmdlId;
/** Whether the user has changed a copy. What he has saved as a file counts as well: he goes on with it here. */
const isEdited = (copy: ModelRecord) => isUnsaved(copy) || !!newestStep(copy);

/**
 * Whether the copy of this key may give way to the model of now: whoever has it before him may change it meanwhile, and
 * hears then why it stays, or go on elsewhere.
 */
function mayGiveWay(key: string): boolean {
  const copy = activeModel();
  if (copy.key !== key) return false;
  if (!isEdited(copy)) return true;
  const message = '내 수정이 있어 새로 불러오지 않았습니다. 최신 모델은 공유모델 검색에서 복제해 여세요.';
  tellUser(message, 'warning');
  return false;
}

/** Opens a shared model as it is now. A copy that is open already stays when the user has changed it. */
async function openSharedModel(
  mdlrmdlId: string,
  sharedGroupId: string,
  sharedAsmtNm: string,
): Promise<void> {
  if (!mdlrmdlId) {
    tellUser('모델 ID 가 없어 열 수 없습니다.', 'warning');
    return;
  }
  const known = listModels().find((model) => isCopy(model) && sourceOf(model) === mdlrmdlId);
  const isWanted = () => !known || mayGiveWay(known.key);
  if (known) {
    store.dispatch(commonActions.noteOnServer({ modelKey: known.key, sharedGroupId, sharedAsmtNm }));
    showModel(known.key);
    // After a restart only the saved steps tell of changes that were saved as a file.
    await restoreHistory(identityOf(known), known);
    if (!isWanted()) return;
  }
  const options = { fromSharedGroup: true, sharedGroupId, sharedAsmtNm, isWanted };
  EventBus.emit('MODEL-OPEN', [mdlrmdlId], options, (_models, error) => {
    // The user has already heard of a session that has run out.
    if (!error || isSessionExpired(error)) return;
    const message = known && '모델을 새로 불러오지 못해 전에 연 내용을 보여줍니다.';
    tellFailure(error, message || '모델을 열지 못했습니다.');
  });
}

/** Which shared models have a copy here, and which of these is on show. */
export function useOpenCopies(): { isOpen: (id: string) => boolean; activeId: string | undefined } {
  const activeId = useAppSelector(({ base: { common } }) =>
    isCopy(common.modelInfo) ? common.modelInfo.sourceMdlrmdlId : undefined,
  );
  const open = useAppSelector((state) =>
    JSON.stringify(Object.values(state.base.common.multiModelData).filter(isCopy).map(sourceOf)),
  );
  const ids = useMemo(() => new Set<string>(JSON.parse(open)), [open]);
  return { isOpen: (id) => ids.has(id), activeId };
}

interface Props {
  model: AssignmentModel;
  groupId: string;
  task: string;
  isOpen: boolean;
  isActive: boolean;
}

export function SharedModelRow({ model, groupId, task, isOpen, isActive }: Props) {
  const { mdlrmdlId, modelNm, userKnme } = model;
  const name = modelNm || mdlrmdlId;
  const open = () => void openSharedModel(mdlrmdlId, groupId, task);
  return (
    <div className={classNames('panel-row [content-visibility:auto]', isActive && 'panel-row-active')}>
      <button
        type="button"
        className={classNames('panel-row-name', isOpen && !isActive && 'text-blue-600 dark:text-blue-400')}
        aria-current={isActive || undefined}
        title={`${name}${userKnme ? ` (${userKnme})` : ''}${isOpen ? ' — 열림' : ''}`}
        onMouseDown={onceNamed(open)}
        onClick={open}
      >
        <FileText size={15} className="shrink-0 opacity-70" aria-hidden />
        {userKnme && <span className="panel-badge">{userKnme}</span>}
        <span className="truncate">{name}</span>
      </button>
    </div>
  );
}
