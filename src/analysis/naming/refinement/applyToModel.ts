/*
 * Brings refined names into the models of the program and tells the user the outcome. The renaming
 * itself is worked out beforehand as a new model value. It then either replaces the active model
 * in one undo step or goes into a copy. In both cases the refused names end up in the message.
 */
import { tellUser } from '@/core/bus/tellUser';
import type { RefinedName } from '@/core/state/daExtensionSlice';
import { activeModel } from '@/core/state/store';
import { editModel, inStepNamed } from '@/editing/editModel';
import { copyModel } from '@/editing/models';
import type { ModelRecord } from '@/model/records/model';
import { listFirst } from '@/model/records/names';
import { applyRefinedNames, type Renamed, restoreRefinedNames } from './applyRefinedNames';

export const tellRefused = (refused: string[]): string =>
  refused.length === 0
    ? ''
    : `바꿀 수 없는 이름 ${refused.length}개: ${listFirst(refused, { separator: ' ' })}`;

/** Changes the names of the model on show in one undo step, and tells what came of it. */
function renameActiveModel(
  rename: (model: ModelRecord) => Renamed,
  step: string,
  done: (renamed: Renamed) => string,
): boolean {
  const renamed = rename(activeModel());
  // The new model is complete before the step opens, so the edit only swaps it in. When the edit
  // reports no change, the counts are left out and the text says that no name is new, though
  // refusals still follow.
  const isDone = inStepNamed(step, () => editModel(() => renamed.model));
  const text = isDone ? done(renamed) : '새로 바뀐 이름이 없습니다.';
  tellUser(
    `${text} ${tellRefused(renamed.refused)}`.trim(),
    renamed.refused.length > 0 ? 'warning' : undefined,
  );
  return isDone;
}

export const applyToActiveModel = (names: RefinedName[]): boolean =>
  renameActiveModel(
    (model) => applyRefinedNames(model, names),
    '정제 결과 적용',
    ({ entityCount, attributeCount }) =>
      `정제 결과가 적용되었습니다. (엔터티: ${entityCount}개, 속성: ${attributeCount}개)`,
  );

export const restoreActiveModel = (): boolean =>
  renameActiveModel(restoreRefinedNames, '정제 결과 원복', () => '원복이 완료되었습니다.');

/** Leaves the model as it is and shows a copy with the new names. */
export function applyToCopy(names: RefinedName[]): boolean {
  const { model, refused } = applyRefinedNames(activeModel(), names);
  // The counts aren't used here: a copy is made even when no name changed.
  copyModel(model, {
    modelName: `${model.modelName}[정제]`,
    openMethod: '정제복제',
    message: (modelName) => `복제본 '${modelName}'이 생성되었습니다. ${tellRefused(refused)}`.trim(),
  });
  return true;
}
