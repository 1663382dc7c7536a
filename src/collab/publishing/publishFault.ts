import type { ModelRecord } from '@/model/records/model';

/** Why an open model can't be published as it is: others get what the server has. */
export function publishFault({ mdlrmdlId, changed }: ModelRecord): string | undefined {
  if (!mdlrmdlId) return '먼저 모델을 클라우드에 저장해주세요.';
  if (changed) return '저장하지 않은 변경 사항이 있습니다. 먼저 모델을 클라우드에 저장해주세요.';
}
