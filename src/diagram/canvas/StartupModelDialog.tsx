/*
 * Offers a starting point once nothing else covers the page: a new model, the model list, or one
 * of a few favourites. The choices leave as events on the bus, and favourites are also moved to
 * the front in the user state. Creating a model or going to the list closes the dialog at once,
 * whereas opening a favourite model keeps it up, with a busy layer, until the answer comes.
 */
import { FilePlus2, FolderKanban, FolderOpen, Star } from 'lucide-react';
import { useEffect, useState } from 'react';
import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { store, useAppSelector } from '@/core/state/store';
import {
  type FavoriteModel,
  type FavoriteProject,
  moveFavMdlrmdlToFront,
  moveFavProjectToFront,
} from '@/core/state/userSlice';
import { logError } from '@/core/support/logging';
import { Button, classNames, Dialog, isPageCovered, Spinner } from '@/ui/kit';

/**
 * Both the wait before the first check and the pause between later ones.
 */
const OPENING_DELAY_MS = 500;
const SLOTS = 4;

type Slot = { kind: 'model'; favorite: FavoriteModel } | { kind: 'project'; favorite: FavoriteProject };

/** Favourite models and projects in turn, as long as there are any. */
export function favoriteSlots(models: FavoriteModel[] = [], projects: FavoriteProject[] = []): Slot[] {
  const slots: Slot[] = [];
  // Runs to the end of the longer list, and the shorter one just stops contributing. Models A, B,
  // C with project P give A, P, B, C.
  for (let i = 0; i < Math.max(models.length, projects.length); i++) {
    if (models[i]) slots.push({ kind: 'model', favorite: models[i] });
    if (projects[i]) slots.push({ kind: 'project', favorite: projects[i] });
  }
  // Cut after mixing, so five models and five projects leave two of each.
  return slots.slice(0, SLOTS);
}

/** Greets a user who has no work on show: a new model, the model list, or a favourite. */
export function StartupModelDialog() {
  const [isOpen, setOpen] = useState(false);
  const [isBusy, setBusy] = useState(false);
  const user = useAppSelector((state) => state.auth.user);
  const slots = favoriteSlots(user.favMdlrmdlCn, user.favProjectCn);
  // Where nothing on the page opens models of the server, there is no list to choose from.
  const canOpen = EventBus.getInstance().has('MODEL-OPEN');

  useEffect(() => {
    // An interval and not a single timeout, because the page may still be covered at the first
    // check; it asks again until the page is free.
    const timer = setInterval(() => {
      // The start may have something to tell first, in a dialog of its own.
      if (isPageCovered()) return;
      // Stopped before opening, or a later tick would bring the dialog back after the user has
      // closed it.
      clearInterval(timer);
      setOpen(true);
    }, OPENING_DELAY_MS);
    // Covers unmounting while the check is still waiting; clearing a timer that has already
    // stopped does no harm.
    return () => clearInterval(timer);
  }, []);

  const createModel = () => {
    setOpen(false);
    EventBus.emit('MODEL-NEW', { modelName: '새모델', modelDescription: '신규 모델 설명...' });
  };
  const openList = () => {
    setOpen(false);
    EventBus.emit('toolBarSelect', 'CO');
  };
  // A project is not opened itself: it moves to the front of the favourites and the model list
  // appears. A model is requested over the bus, and the dialog waits for the callback.
  const openFavorite = (slot: Slot) => {
    if (slot.kind === 'project') {
      store.dispatch(moveFavProjectToFront(slot.favorite.projectNm));
      openList();
      return;
    }
    const { mdlrmdlId } = slot.favorite;
    setBusy(true);
    // Happens before the outcome is known, so a model that fails to open has moved to the front as
    // well.
    store.dispatch(moveFavMdlrmdlToFront(mdlrmdlId));
    // The callback handles success and failure. An error is logged and told to the user, and in
    // both cases the busy layer and the dialog go away.
    EventBus.emit('MODEL-OPEN', [mdlrmdlId], undefined, (_result, error) => {
      if (error) {
        logError('모델 열기 중 오류 발생:', error);
        tellUser('모델을 불러오는 중 오류가 발생하였습니다.', 'warning');
      }
      setBusy(false);
      setOpen(false);
    });
  };

  // Esc, a click beside the dialog and a close button are all switched off, so the user leaves by
  // one of the choices; Skip creates a new model just like the first choice.
  return (
    <Dialog
      isOpen={isOpen}
      width={700}
      closable={false}
      shouldCloseOnEsc={false}
      shouldCloseOnOverlayClick={false}
    >
      <div className="flex items-center justify-between">
        <h4>모델 선택</h4>
        <Button size="sm" autoFocus onClick={createModel}>
          Skip
        </Button>
      </div>
      <div className="my-8 flex justify-center gap-12">
        <Choice label="새모델" Icon={FilePlus2} onClick={createModel} />
        {canOpen && <Choice label="모델 열기" Icon={FolderOpen} onClick={openList} />}
      </div>
      {canOpen && (
        <>
          <h6 className="mb-3">즐겨찾기</h6>
          <div className="grid grid-cols-4 gap-3">
            {Array.from({ length: SLOTS }, (_, index) => (
              <FavoriteSlot
                // biome-ignore lint/suspicious/noArrayIndexKey: slots neither move nor go
                key={index}
                slot={slots[index]}
                number={index + 1}
                onClick={openFavorite}
              />
            ))}
          </div>
        </>
      )}
      {isBusy && (
        <div
          role="status"
          className="absolute inset-0 flex items-center justify-center gap-3 rounded-lg bg-white/80 dark:bg-gray-800/80"
        >
          <Spinner size={24} />
          모델 열기 중...
        </div>
      )}
    </Dialog>
  );
}

function Choice({ label, Icon, onClick }: { label: string; Icon: typeof Star; onClick: () => void }) {
  return (
    <button
      type="button"
      className="flex w-40 cursor-pointer flex-col items-center gap-3 rounded-lg border border-gray-200 p-6 font-semibold hover:border-blue-500 hover:text-blue-600 dark:border-gray-600 dark:hover:text-blue-400"
      onClick={onClick}
    >
      {label}
      <Icon size={40} strokeWidth={1.5} aria-hidden />
    </button>
  );
}

interface FavoriteSlotProps {
  /**
   * Undefined where there are fewer favourites than places.
   */
  slot: Slot | undefined;
  number: number;
  onClick: (slot: Slot) => void;
}

function FavoriteSlot({ slot, number, onClick }: FavoriteSlotProps) {
  const frame = 'flex flex-col items-center gap-2 rounded-lg border p-4 text-center';
  // An empty place is a plain box with its number, not a button, so it takes neither focus nor
  // clicks and the grid keeps its four columns filled.
  if (!slot) {
    return (
      <div className={classNames(frame, 'border-dashed border-gray-300 opacity-50 dark:border-gray-600')}>
        <Star size={24} strokeWidth={1.5} aria-hidden />
        즐겨찾기 {number}
      </div>
    );
  }
  const isProject = slot.kind === 'project';
  const Icon = isProject ? FolderKanban : Star;
  // A model without a name, or with an empty one, is shown by its id.
  return (
    <button
      type="button"
      className={classNames(
        frame,
        'cursor-pointer border-gray-200 hover:border-blue-500 dark:border-gray-600',
      )}
      onClick={() => onClick(slot)}
    >
      <Icon
        size={24}
        strokeWidth={1.5}
        aria-hidden
        className={isProject ? 'text-amber-500' : 'text-slate-500 dark:text-slate-300'}
      />
      <span className="max-w-full truncate">
        {slot.kind === 'project' ? slot.favorite.projectNm : slot.favorite.modelNm || slot.favorite.mdlrmdlId}
      </span>
    </button>
  );
}
