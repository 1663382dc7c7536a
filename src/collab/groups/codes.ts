import type { ModelerUser } from '@/account/client/shareGroups';
import type { ShareGroup } from '@/core/state/userSlice';

/** What the server calls the states and kinds of groups, members and assignments. */
export const IN_USE = '001';
export const STOPPED = '002';

export const PROJECT = '001';
export const COURSE = '002';
export const TEAM = '003';

export const TAKES_PART = '001';
export const APPLIES = '002';

export interface Label {
  code: string;
  label: string;
}

/** The kinds of groups, each with how users get into it. */
export const GROUP_TYPES: readonly (Label & { joining: string })[] = [
  { code: PROJECT, label: '프로젝트', joining: '관리자가 직접 사용자를 추가합니다' },
  { code: COURSE, label: '교육', joining: '참여번호를 안내받은 사용자가 직접 참여합니다' },
  { code: TEAM, label: '협업', joining: '사용자가 참여를 신청하면 관리자가 승인합니다' },
];

export const GROUP_STATUSES: readonly Label[] = [
  { code: IN_USE, label: '사용중' },
  { code: STOPPED, label: '사용중지' },
];

export const JOIN_STATUSES: readonly Label[] = [
  { code: TAKES_PART, label: '참여중' },
  { code: APPLIES, label: '승인대기' },
  { code: '003', label: '승인불허' },
  { code: '004', label: '승인철회' },
];

export const ASSIGNMENT_STATUSES: readonly Label[] = [
  { code: IN_USE, label: '진행중' },
  { code: STOPPED, label: '진행종료' },
];

const USER_TYPES: readonly Label[] = [
  { code: '001', label: '일반ID' },
  { code: '002', label: '이메일인증' },
  { code: '003', label: 'Google' },
  { code: '004', label: 'Naver' },
];

const findLabel = (labels: readonly Label[], code: string | undefined): string | undefined =>
  labels.find((entry) => entry.code === code)?.label;

/** The label of a code. One that nobody knows stands for itself. */
export const labelOf = (labels: readonly Label[], code: string | undefined): string =>
  findLabel(labels, code) ?? (code || '-');

export const shareGroupTypeLabel = (code: string | undefined): string => labelOf(GROUP_TYPES, code);

/** How a user has signed up. */
export const userTypeLabel = (code: string | undefined): string => findLabel(USER_TYPES, code) ?? '-';

export const userLoginLabel = ({ loginId, email }: Pick<ModelerUser, 'loginId' | 'email'>): string =>
  loginId || email || '-';

/** Users by their ids, as they are called on screen. */
export const userNames = (users: ModelerUser[]): Map<string, string> =>
  new Map(users.map(({ usrid, userKnme, loginId }) => [usrid, userKnme || loginId || '']));

/** Who manages `group`, as far as he is known. */
export const managerName = (group: ShareGroup | undefined, names: ReadonlyMap<string, string>): string =>
  (group && (names.get(group.mgtUsrid) || group.mgtUsrid)) || '-';

/** What has been typed of a join code: six digits at most. */
export const joinCodeOf = (text: string): string => text.replace(/\D/g, '').slice(0, 6);

export const isJoinCode = (text: string): boolean => /^\d{6}$/.test(text);
