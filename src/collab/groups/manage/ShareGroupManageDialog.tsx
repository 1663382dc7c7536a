/*
 * Keeps the user's choices in the dialog's own state and hands them to `GroupManager`, which sends
 * back partial changes through `onKeep`. Every way of closing ends in the same `onClose`.
 */
import { Users } from 'lucide-react';
import { useState } from 'react';
import { DialogHead } from '@/collab/DialogHead';
import { IN_USE, PROJECT } from '@/collab/groups/codes';
import { Dialog } from '@/ui/kit';
import { GroupManager } from './GroupManager';
import { type KeptChoices, NO_ASSIGNMENT } from './keptChoices';

interface Props {
  isOpen: boolean;
  onClose: () => void;
}

/** Makes groups in which users share models, and says who takes part in them and what for. */
export default function ShareGroupManageDialog({ isOpen, onClose }: Props) {
  // Stands outside `GroupManager` so that the choices can outlive it; they are lost once this
  // component itself is unmounted.
  const [kept, setKept] = useState<KeptChoices>({
    status: IN_USE,
    type: PROJECT,
    tab: 'members',
    keyword: '',
    newAssignment: NO_ASSIGNMENT,
  });
  return (
    <Dialog isOpen={isOpen} width={900} onClose={onClose} onRequestClose={onClose}>
      <DialogHead icon={Users} title="공유그룹 관리" subtitle="공유 그룹을 생성하고 관리합니다" />
      <GroupManager
        kept={kept}
        onKeep={(change) => setKept((before) => ({ ...before, ...change }))}
        onClose={onClose}
      />
    </Dialog>
  );
}
