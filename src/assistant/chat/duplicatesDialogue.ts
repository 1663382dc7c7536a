import { executeTool } from '@/assistant/tools/executeTool';
import { activeModel } from '@/core/state/store';
import { textOf } from '@/model/records/names';
import { changeChat } from './chatState';
import { csvIn } from './describeTurn';
import type { ChatTurn } from './takeTurn';

/** Lists the attributes that are there twice, and asks whether they shall go. */
export async function findDuplicates({ say }: ChatTurn): Promise<void> {
  const result = await executeTool({ name: 'find_duplicate_attributes', input: {} });
  const found = result.data?.results;
  say('assistant', result.message, { csvData: csvIn(result) });
  if (Array.isArray(found) && found.length > 0) {
    changeChat({ dialogue: { kind: 'duplicates', modelKey: activeModel().key } });
  }
}

export async function deleteDuplicates({ say }: ChatTurn): Promise<void> {
  const input = { confirm: true };
  const { message, actionButton, data } = await executeTool({ name: 'delete_duplicate_attributes', input });
  const restore = actionButton && {
    label: actionButton.label,
    action: 'restore_before_delete' as const,
    confirmMessage: actionButton.confirmMessage,
    backupTimestamp: textOf(data?.backupTimestamp),
  };
  say('assistant', message, restore && { actionButtons: [restore] });
}

export const keepDuplicates = ({ say }: ChatTurn): void =>
  say('assistant', '중복 속성 삭제가 취소되었습니다.');

export async function restoreDuplicates({ say }: ChatTurn, backupTimestamp?: string): Promise<void> {
  const input = { confirm: true, backupTimestamp };
  const { message } = await executeTool({ name: 'restore_before_delete', input });
  say('assistant', message);
}
