import { fetchClone } from '@/account/client/publicModels';
import { tellUser } from '@/core/bus/tellUser';
import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import { openModels } from '@/editing/models';
import { readModel } from '@/model/records/readModel';

/** Opens a copy of a server model as a new one. Answers whether it has come. */
export async function openClone(mdlrmdlId: string): Promise<boolean> {
  const model = readModel(await fetchClone(store.getState().auth.user.userId, mdlrmdlId));
  if (!model) {
    tellUser('공개데이터모델 복제에 실패하였습니다.', 'warning');
    return false;
  }
  const message = '공개데이터모델이 성공적으로 복제되었습니다.';
  const [copy] = openModels([model], { openMethod: '공개모델복제', message });
  if (!copy) return false;
  // The server has the copy already: its first save would make another one.
  const { dgrmVerNo } = model;
  store.dispatch(commonActions.noteOnServer({ modelKey: copy.key, mdlrmdlId: model.mdlrmdlId, dgrmVerNo }));
  return true;
}
