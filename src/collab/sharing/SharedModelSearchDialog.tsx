import { Search } from 'lucide-react';
import { DialogHead } from '@/collab/DialogHead';
import { useOwnGroups } from '@/collab/groups/ownGroups';
import { Dialog, Spinner } from '@/ui/kit';
import { SharedModelSearch } from './SharedModelSearch';

interface Props {
  isOpen: boolean;
  onClose: () => void;
}

/** Finds the models that others have shared with the user, and opens them as copies or live. */
export default function SharedModelSearchDialog({ isOpen, onClose }: Props) {
  return (
    <Dialog isOpen={isOpen} width={1100} className="dialog-wide" onClose={onClose} onRequestClose={onClose}>
      <DialogHead
        icon={Search}
        title="공유 모델 검색"
        subtitle="커뮤니티에서 공유된 모델을 검색하고 열어보세요"
      />
      <SearchInGroups onClose={onClose} />
    </Dialog>
  );
}

/** The search, once it is known which groups there are. */
function SearchInGroups({ onClose }: Pick<Props, 'onClose'>) {
  const { groups, isLoading } = useOwnGroups();
  if (!isLoading) return <SharedModelSearch groups={groups} onClose={onClose} />;
  return (
    <div className="flex h-80 items-center justify-center gap-3" role="status">
      <Spinner size={24} /> 로딩 중...
    </div>
  );
}
