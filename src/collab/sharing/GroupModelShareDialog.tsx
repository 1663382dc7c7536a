/*
 * Loads what the share form needs and then shows that form in a dialog. The groups and the users
 * are requested together, and a spinner stands in until the names are there. If loading fails the
 * form still appears, only without names. After each share that the form reports, the same load
 * runs again.
 */
import { Share2 } from 'lucide-react';
import { useState } from 'react';
import { type AssignmentModel, searchModelerUsers } from '@/account/client/shareGroups';
import { DialogHead } from '@/collab/DialogHead';
import { userNames } from '@/collab/groups/codes';
import { loadOwnGroups } from '@/collab/groups/ownGroups';
import { useAnswer } from '@/collab/useAnswer';
import type { ModelRecord } from '@/model/records/model';
import { Dialog, Spinner } from '@/ui/kit';
import { ShareForm } from './ShareForm';

interface Props {
  isOpen: boolean;
  onClose: () => void;
  /** The model that the form begins with. */
  model: ModelRecord;
  /** Where that model is shared already. */
  shares: AssignmentModel[];
}

/** Shares a model into an assignment of a group, changes how, or withdraws it. */
export default function GroupModelShareDialog({ isOpen, onClose, model, shares }: Props) {
  // Kept above the form, so the choice outlives the form whenever that is mounted anew.
  const [isLatestOnly, setIsLatestOnly] = useState(false);
  return (
    <Dialog isOpen={isOpen} width={800} onClose={onClose} onRequestClose={onClose}>
      <DialogHead icon={Share2} title="그룹 모델 공유" subtitle="모델을 공유 그룹에 공유합니다" />
      <ShareTargets
        model={model}
        shares={shares}
        isLatestOnly={isLatestOnly}
        onLatestOnly={setIsLatestOnly}
        onClose={onClose}
      />
    </Dialog>
  );
}

interface TargetsProps extends Omit<Props, 'isOpen'> {
  isLatestOnly: boolean;
  onLatestOnly: (isLatestOnly: boolean) => void;
}

/**
 * The groups are requested but their result isn't passed on, since the form reads its groups from
 * the store. If either request fails, the names fail too.
 */
const loadShareTargets = async () => {
  const [, users] = await Promise.all([loadOwnGroups(), searchModelerUsers()]);
  return userNames(users);
};

/**
 * One constant map, so the form gets the same object at every render without names.
 */
const NO_NAMES = new Map<string, string>();

/** The form, once it is known which groups there are. */
function ShareTargets(props: TargetsProps) {
  const { value: names, isLoading, reload } = useAnswer('', loadShareTargets);
  // As long as names are at hand, a reload doesn't swap the form for the spinner, which would
  // throw away what the user has entered.
  if (isLoading && !names) {
    return (
      <div className="flex h-80 items-center justify-center gap-3" role="status">
        <Spinner size={24} /> 로딩 중...
      </div>
    );
  }
  return <ShareForm {...props} names={names ?? NO_NAMES} onShared={reload} />;
}
