import { publishModel } from '@/account/client/publicModels';
import { findModel, store } from '@/core/state/store';
import { UserError } from '@/core/support/UserError';
import { generateImage } from '@/diagram/export/previewImage';
import type { ModelRecord } from '@/model/records/model';
import { publishFault } from './publishFault';

async function takePicture(modelKey: string): Promise<Blob> {
  try {
    return await generateImage(modelKey);
  } catch (error) {
    throw new UserError((error as Error).message || '이미지 생성에 실패했습니다.');
  }
}

/** Publishes the model on show, as the server has it, with a picture of the diagram. Fails with a message for the user. */
export async function publishOpenModel(model: ModelRecord): Promise<void> {
  const { mdlrmdlId, modelName: modelNm, modelDescription: modelDc } = model;
  const dgrmVerNo = String(model.dgrmVerNo ?? '');
  const faults = [
    !mdlrmdlId && '모델 ID가 없습니다.',
    !dgrmVerNo && '다이어그램 버전이 없습니다.',
    !modelNm && '모델 이름이 없습니다.',
  ].filter((fault) => fault);
  if (faults.length > 0) throw new UserError(`유효성 검사 실패: ${faults.join(', ')}`);

  const { userId, ...user } = store.getState().auth.user;
  const usrNm = 'userName' in user ? String(user.userName ?? '') : '';
  const image = await takePicture(model.key);
  // Others may have changed it live since the user was asked: the picture would show what nobody gets.
  const fault = publishFault(findModel(model.key) ?? model);
  if (fault) throw new UserError(fault);
  const isPublic = await publishModel({
    mdlrmdlId,
    dgrmVerNo,
    modelNm,
    modelDc: modelDc || '',
    usrNm,
    usrid: userId,
    image,
  });
  if (!isPublic) throw new UserError('모델 공개에 실패하였습니다.');
}
