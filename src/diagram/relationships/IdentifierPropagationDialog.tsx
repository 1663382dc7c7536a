/*
 * Lets the user pick which copies of a changed identifier follow an addition, a removal or a
 * rename. The trees of all changes in the question are joined into one, from which come the list
 * of ids, the first selection and the rows on screen. Two sets of ids hold the state: what is
 * ticked and what is folded; `PropagationTree` only reports clicks, and the sets are replaced here
 * through `toggleSubtree`. Nothing is applied before `onConfirm` receives the ticked ids.
 */
import { ArrowRight, Minus, Plus } from 'lucide-react';
import { type ComponentProps, useMemo, useState } from 'react';
import type { IdentifierChange, PropagationQuestion } from '@/model/relationships/keyChange';
import { Button, Dialog } from '@/ui/kit';
import { idsCalled, idsMade, idsOf, PropagationTree, toggleSubtree } from './PropagationTree';

/**
 * The keys are the modes of the question. Name, `particle` and `description` are joined into one
 * sentence, so the spaces inside `particle` are needed: JSX drops the line breaks between them. An
 * empty `effect` leaves its list item out.
 */
const TEXTS = {
  add: {
    title: '식별속성 추가 전파 확인',
    particle: ' 엔터티에 ',
    description: '식별속성이 추가됩니다:',
    apply: '추가 적용',
    color: 'emerald-600',
    box: 'bg-emerald-50 dark:bg-emerald-500/20',
    help: '체크 해제된 항목은 속성이 추가되지 않습니다.',
    effect: '',
  },
  remove: {
    title: '식별속성 삭제 전파 확인',
    particle: ' 엔터티에서 ',
    description: '식별속성이 삭제됩니다:',
    apply: '삭제 적용',
    color: 'red-600',
    box: 'bg-red-50 dark:bg-red-500/20',
    help: '체크 해제된 항목은 속성이 삭제되지 않습니다.',
    effect: '하위 엔터티의 관련 속성도 함께 삭제됩니다.',
  },
  rename: {
    title: '식별속성명 변경 전파 확인',
    particle: ' 엔터티의 ',
    description: '식별속성명이 변경됩니다:',
    apply: '변경 적용',
    color: 'blue-600',
    box: 'bg-blue-50 dark:bg-blue-500/20',
    help: '체크 해제된 항목은 이름이 변경되지 않습니다.',
    effect: '',
  },
};

const CHIP = 'min-w-0 rounded-sm px-2 py-0.5 font-mono';
const ADDED = `${CHIP} bg-emerald-100 text-emerald-800 dark:bg-emerald-500/30 dark:text-emerald-100`;
const REMOVED = `${CHIP} bg-red-100 text-red-800 line-through dark:bg-red-500/30 dark:text-red-100`;

/**
 * An addition shows only `newName`, a removal only `oldName`, and a rename shows both with an
 * arrow between them.
 */
type ChangedNameProps = Pick<PropagationQuestion, 'mode'> & Pick<IdentifierChange, 'oldName' | 'newName'>;

function ChangedName({ mode, oldName, newName }: ChangedNameProps) {
  return (
    <p className="mt-2 flex flex-wrap items-center gap-2 wrap-anywhere">
      {mode === 'add' && (
        <>
          <Plus size={16} className="text-emerald-600" aria-hidden />
          <code className={ADDED}>{newName}</code>
        </>
      )}
      {mode === 'remove' && (
        <>
          <Minus size={16} className="text-red-600" aria-hidden />
          <code className={REMOVED}>{oldName}</code>
        </>
      )}
      {mode === 'rename' && (
        <>
          <code className={REMOVED}>{oldName}</code>
          <ArrowRight size={16} aria-hidden />
          <code className={ADDED}>{newName}</code>
        </>
      )}
    </p>
  );
}

/**
 * The props are spread last, so a `className` passed in replaces the link style rather than adding
 * to it.
 */
const TextButton = (props: ComponentProps<'button'>) => (
  <button type="button" className="text-blue-600 hover:underline dark:text-blue-400" {...props} />
);

interface IdentifierPropagationDialogProps {
  isOpen: boolean;
  question: Omit<PropagationQuestion, 'kind'>;
  onClose: () => void;
  /**
   * The list can be empty for a removal or a rename, where the identifier may change without its
   * copies. For an addition the button is disabled until something is ticked.
   */
  onConfirm: (selectedIds: string[]) => void;
}

/** Asks which descendants follow a changed identifier. Give each question its own `key`. */
export function IdentifierPropagationDialog({
  isOpen,
  question,
  onClose,
  onConfirm,
}: IdentifierPropagationDialogProps) {
  const { mode, sourceEntityName, changes } = question;
  // A question can hold several changes, each with its own tree. Their roots end up side by side
  // at depth 0, in the order of the changes.
  const propagationTree = useMemo(() => changes.flatMap((change) => change.tree), [changes]);
  const allIds = useMemo(() => idsOf(propagationTree), [propagationTree]);
  // The initializer runs only on mount, which is why a new question needs a new `key`: otherwise
  // the ticks of the last one would remain. A rename looks through each tree with that change's
  // own old name. If `A` is renamed, copies called `A` or `A_dup1` start ticked, while one called
  // `B` starts unticked together with all below it.
  const [ticked, setTicked] = useState<ReadonlySet<string>>(() =>
    mode === 'rename'
      ? new Set(changes.flatMap(({ oldName, tree }) => idsCalled(oldName, tree)))
      : new Set(idsMade(propagationTree)),
  );
  // Holds the folded nodes, so an empty set means that all are open. A click on an arrow passes
  // the node with no children to `toggleSubtree`, so that only this node changes and the nodes
  // below keep their own state. Ticking passes the whole node and takes its subtree along.
  const [collapsed, setCollapsed] = useState<ReadonlySet<string>>(new Set());
  // Comparing sizes is enough because each ticked id comes from these same trees. It relies on ids
  // being unique: an id that occurs twice would count twice in `allIds` but once in the set.
  const areAllTicked = ticked.size === allIds.length;
  const texts = TEXTS[mode];

  return (
    <Dialog isOpen={isOpen} width={600} onClose={onClose} onRequestClose={onClose}>
      <h5>{texts.title}</h5>
      <div className={`mt-4 rounded-md p-3 ${texts.box}`}>
        <strong>{sourceEntityName}</strong>
        {texts.particle}
        {texts.description}
        {changes.map(({ itemId, oldName, newName }) => (
          <ChangedName key={itemId} {...{ mode, oldName, newName }} />
        ))}
      </div>
      <div className="mt-4 flex items-center gap-2 text-sm">
        <TextButton onClick={() => setTicked(new Set(areAllTicked ? [] : allIds))}>
          {areAllTicked ? '전체 해제' : '전체 선택'}
        </TextButton>
        <span className="text-gray-300 dark:text-gray-600">|</span>
        <TextButton onClick={() => setCollapsed(new Set(collapsed.size > 0 ? [] : allIds))}>
          {collapsed.size > 0 ? '모두 펼치기' : '모두 접기'}
        </TextButton>
        <span className="ms-auto text-quiet">
          선택: {ticked.size} / {allIds.length}
        </span>
      </div>
      <div className="mt-2 rounded-md border border-gray-200 dark:border-gray-600">
        {allIds.length === 0 ? (
          <p className="p-4 text-center text-gray-500">전파 대상이 없습니다.</p>
        ) : (
          <PropagationTree
            nodes={propagationTree}
            mode={mode}
            ticked={ticked}
            collapsed={collapsed}
            onTick={(node) => setTicked(toggleSubtree(ticked, node))}
            onExpand={({ id }) => setCollapsed(toggleSubtree(collapsed, { id, children: [] }))}
          />
        )}
      </div>
      <ul className="mt-3 text-xs text-quiet">
        <li>• {texts.help}</li>
        {texts.effect && <li>• {texts.effect}</li>}
        {mode !== 'add' && (
          <li>
            • <span className="font-semibold text-amber-700 dark:text-amber-400">노란색</span> 표시는 충돌이
            있는 항목입니다.
          </li>
        )}
        <li>
          • <span className="font-semibold text-purple-600 dark:text-purple-400">식별</span> 관계는 자식
          엔터티의 식별자로 전파됩니다.
        </li>
      </ul>
      <div className="dialog-buttons">
        <Button onClick={onClose}>취소</Button>
        <Button
          isDefault
          variant="solid"
          color={texts.color}
          // An identifier may go or get its new name alone.
          disabled={ticked.size === 0 && mode === 'add'}
          onClick={() => onConfirm([...ticked])}
        >
          {texts.apply} ({ticked.size}개)
        </Button>
      </div>
    </Dialog>
  );
}
