/*
 * Shows a red tag for the code DELETED and a green one for every other code, so an unfamiliar code
 * counts as in use too.
 */
import { Tag } from '@/ui/kit';
import { DELETED } from './cloudModelGroups';

const RED = 'justify-self-start border-0 bg-red-100 text-red-600 dark:bg-red-500/20 dark:text-red-300';
const GREEN =
  'justify-self-start border-0 bg-emerald-100 text-emerald-700 dark:bg-emerald-500/20 dark:text-emerald-300';

/** Whether a model of the server is in use. */
export const StatusPill = ({ code }: { code: string }) => (
  <Tag className={code === DELETED ? RED : GREEN}>{code === DELETED ? '삭제' : '정상'}</Tag>
);
