/*
 * Shows what the browser has stored and deletes it once the user confirms. A click on the button
 * reads the inventory afresh, and its arrival opens the dialog, which lists local storage and
 * IndexedDB apart. The dialog is mounted anew for each opening, so an old error or busy state
 * doesn't come back.
 */
import { Trash2, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { removeStoredData } from '@/account/session/removeStoredData';
import { listStoredData, type StoredData } from '@/core/storage/listStoredData';
import { logError } from '@/core/support/logging';
import { Alert, Button, Dialog } from '@/ui/kit';
import { formatByteSize } from './formatByteSize';

type Inventory = Awaited<ReturnType<typeof listStoredData>>;

/** Lets a user whose stored data is in the way start afresh. */
export function BrowserStorageReset() {
  // Data and open state in one: undefined means that the dialog is closed.
  const [inventory, setInventory] = useState<Inventory>();
  return (
    <>
      <Button
        size="xs"
        variant="plain"
        className="mx-auto mt-4 flex"
        icon={<Trash2 />}
        onClick={() => void listStoredData().then(setInventory)}
      >
        브라우저 캐시 초기화
      </Button>
      {inventory && <ResetDialog {...inventory} onClose={() => setInventory(undefined)} />}
    </>
  );
}

function ResetDialog({ entries, databases, onClose }: Inventory & { onClose: () => void }) {
  const [isDeleting, setIsDeleting] = useState(false);
  const [error, setError] = useState('');
  // With nothing stored, a short notice replaces the lists and the delete button is disabled.
  const isEmpty = entries.length + databases.length === 0;
  // Serves the cancel button and the dialog's own ways to close. It does nothing during a
  // deletion, as closing would unmount the dialog and a failure would go unseen.
  const close = () => {
    if (!isDeleting) onClose();
  };
  const remove = async () => {
    setIsDeleting(true);
    setError('');
    try {
      await removeStoredData();
    } catch (failure) {
      logError('스토리지 클리어 실패:', failure);
      setError('스토리지 클리어 중 오류가 발생했습니다.');
      // Unlocks the dialog after a failure, so that the user can try again or close it.
      setIsDeleting(false);
    }
  };
  return (
    <Dialog isOpen width={480} onClose={close} onRequestClose={close}>
      <h4 className="mb-3 flex items-center gap-2">
        <TriangleAlert className="size-5 text-amber-500" aria-hidden /> 브라우저 저장소 초기화
      </h4>
      {isEmpty ? (
        <p>저장된 데이터가 없습니다.</p>
      ) : (
        <>
          <p>다음 데이터가 삭제됩니다:</p>
          <div className="stored-data">
            <StoredList heading="📦 localStorage" items={entries} />
            <StoredList heading="💾 IndexedDB" items={databases} />
          </div>
          <Alert type="danger" showIcon>
            로컬에 저장된 모델이 영구 삭제됩니다!
          </Alert>
        </>
      )}
      {error && (
        <p role="alert" className="mt-3 text-red-600 dark:text-red-400">
          {error}
        </p>
      )}
      <div className="dialog-buttons">
        <Button disabled={isDeleting} onClick={close}>
          취소
        </Button>
        <Button
          variant="solid"
          color="red-600"
          disabled={isEmpty}
          loading={isDeleting}
          onClick={() => void remove()}
        >
          삭제
        </Button>
      </div>
    </Dialog>
  );
}

/**
 * An empty list gives `false`, which React renders as nothing: with 3 entries and no databases,
 * only the first heading appears. Names serve as keys and so must be unique within a list.
 */
const StoredList = ({ heading, items }: { heading: string; items: StoredData[] }) =>
  items.length > 0 && (
    <section>
      <h5>
        {heading} ({items.length}개)
      </h5>
      <ul>
        {items.map(({ name, description, size }) => (
          <li key={name}>
            <span>
              ✓ {name} - {description}
            </span>
            <span>{formatByteSize(size)}</span>
          </li>
        ))}
      </ul>
    </section>
  );
