/*
 * Frames the search for public models in a wide dialog. The caller supplies the models, and the
 * tag in the head counts all of them, not those that the search leaves; for an empty list it is
 * left out. The search shares onClose, so it can close the dialog itself.
 */
import { Table2 } from 'lucide-react';
import type { PublicModel } from '@/account/client/publicModels';
import { DialogHead } from '@/collab/DialogHead';
import { Dialog, Tag } from '@/ui/kit';
import { PublicModelSearch } from './PublicModelSearch';

interface Props {
  isOpen: boolean;
  onClose: () => void;
  models: PublicModel[];
}

/** Finds models that others have published, and copies them. */
export default function PublicModelSearchDialog({ isOpen, onClose, models }: Props) {
  return (
    <Dialog isOpen={isOpen} width={1100} className="dialog-wide" onClose={onClose} onRequestClose={onClose}>
      <DialogHead
        icon={Table2}
        title="공개데이터모델"
        subtitle="공개된 데이터모델을 검색하고 복제할 수 있습니다"
      >
        {models.length > 0 && <Tag>{models.length}개 모델</Tag>}
      </DialogHead>
      <PublicModelSearch models={models} onClose={onClose} />
    </Dialog>
  );
}
