import type { AssignmentModel } from '@/account/client/shareGroups';
import { COURSE } from '@/collab/groups/codes';
import type { ShareGroup } from '@/core/state/userSlice';

/** What sharing a model allows others. */
export const FOR_ALL = '모두읽기';
const FOR_TEACHER = '강사읽기';
export const WITHDRAWN = '공유취소';
const WRITABLE = ['쓰기', '권한양도'];

const EFFECTS: Record<string, string> = {
  [FOR_ALL]: '그룹 구성원 모두 읽기 가능합니다.',
  읽기: '그룹 구성원 모두 읽기 가능합니다.',
  [FOR_TEACHER]: '그룹 관리자(=강사)에게만 읽기 권한을 부여합니다.',
  [WITHDRAWN]: '모델 공유를 취소합니다.',
  쓰기: '그룹 구성원 모두 쓰기까지 가능합니다.',
  권한양도: '개인 소유 모델을 그룹 소유로 변경합니다.',
};

export const effectOf = (shareType: string): string => EFFECTS[shareType] ?? '';

/** What can be chosen for a model in `group`; the first is meant unless the user says otherwise. */
export const shareTypesFor = (group: ShareGroup | undefined): string[] =>
  group?.shrgrpTcd === COURSE ? [FOR_TEACHER, FOR_ALL, WITHDRAWN] : [FOR_ALL, WITHDRAWN];

/** A stored way of sharing by the name that it has today. */
export const currentShareType = (stored: string | undefined): string =>
  !stored || stored === '읽기' ? FOR_ALL : stored;

/** Whether the user has shared the model himself. */
export const isSharedBy = ({ usrid, userId: otherId }: AssignmentModel, userId: string): boolean =>
  !!userId && (usrid || otherId) === userId;

/** Whether the user may see a model that somebody has shared into `group`. */
export const isReadableBy = (
  model: AssignmentModel,
  group: ShareGroup | undefined,
  userId: string,
): boolean => model.shareTcd !== FOR_TEACHER || group?.mgtUsrid === userId || isSharedBy(model, userId);

/** Whether what the user changes in a shared model reaches the others. */
export const isWritableBy = (model: AssignmentModel, userId: string): boolean =>
  WRITABLE.includes(model.shareTcd) || isSharedBy(model, userId);
