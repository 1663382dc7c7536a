import type { AssignmentModel } from '@/account/client/shareGroups';
import type { ShareGroup } from '@/core/state/userSlice';
import { isReadableBy } from './shareTypes';

/** What the user may see of the models in `group` whose names, sharers or comments hold `text`. */
export function findSharedModels(
  models: AssignmentModel[],
  text: string,
  group: ShareGroup | undefined,
  userId: string,
): AssignmentModel[] {
  const sought = text.toLowerCase();
  return models.filter(
    (model) =>
      model.userKnme &&
      isReadableBy(model, group, userId) &&
      [model.userKnme, model.cmtsCn, model.modelNm].some((part) => part?.toLowerCase().includes(sought)),
  );
}
