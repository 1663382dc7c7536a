/*
 * Shows suggestions as a table of foldable groups and keeps track of which are chosen, which
 * groups are unfolded and which kind each group shows. Data runs from `all` through the confidence
 * filter to `groups` and then to flat `rows`, in which a group heading is followed by its
 * suggestions if it is unfolded. The choice is a set of the suggestion objects themselves, so it
 * works only as long as the filters pass on the same objects and don't copy them. Pressing the
 * draw button hands the whole choice to `onDraw` after a short wait.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Chip, ConfidenceChip } from '@/analysis/structure/frame/Chip';
import { useStateFor } from '@/analysis/structure/frame/useStateFor';
import { tellUser } from '@/core/bus/tellUser';
import { activeModel } from '@/core/state/store';
import { Button, Checkbox, classNames } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { turnId } from '@/ui/table/turnId';
import { groupSuggestions, type KindFilter, ofKind, type SuggestionGroup } from './groupSuggestions';
import type { RelationshipSuggestion } from './inferRelationshipCandidates';

type Row = SuggestionGroup | RelationshipSuggestion;

/**
 * Only groups have a `suggestions` field, so its presence is enough to tell the two sorts of row
 * apart.
 */
const isGroup = (row: Row): row is SuggestionGroup => 'suggestions' in row;
const isIdentifying = (suggestion: RelationshipSuggestion) => suggestion.suggestedRelationType === 'IR';

/**
 * One shared set, so the initial choice is the same object on each render.
 */
const NOTHING: ReadonlySet<RelationshipSuggestion> = new Set();
/** How long the button shows that it is at work before thousands of lines are drawn. */
const BUSY_SHOWN_MS = 50;

interface Props {
  /**
   * Also the owner of the choice: when another array comes in, what was chosen before no longer
   * counts.
   */
  all: RelationshipSuggestion[];
  /** Leaves out those of low confidence. What was chosen among them stays chosen. */
  isRecommendedOnly: boolean;
  onRecommendedOnlyChange: (isRecommendedOnly: boolean) => void;
  onDraw: (chosen: RelationshipSuggestion[]) => void;
}

/** The suggestions under their parents, and what can be done with the chosen ones. */
export function SuggestionList({ all, isRecommendedOnly, onRecommendedOnlyChange, onDraw }: Props) {
  const [chosen, setChosen] = useStateFor(all, NOTHING);
  // By group name, like `unfolded`. A group without an entry shows all kinds.
  const [kinds, setKinds] = useState<Record<string, KindFilter | undefined>>({});
  const [unfolded, setUnfolded] = useState<ReadonlySet<string>>(new Set());
  const [isDrawing, setIsDrawing] = useState(false);

  const listed = useMemo(
    () => (isRecommendedOnly ? all.filter(({ confidence }) => confidence !== 'low') : all),
    [all, isRecommendedOnly],
  );
  const groups = useMemo(() => groupSuggestions(listed), [listed]);
  // One flat list for the table. A folded group adds just its heading; an unfolded group of five
  // with two identifying ones adds three rows under the filter 'IR': the heading and those two.
  const rows = useMemo(
    () =>
      groups.flatMap((group): Row[] => [
        group,
        ...(unfolded.has(group.name) ? ofKind(group.suggestions, kinds[group.name] ?? 'ALL') : []),
      ]),
    [groups, unfolded, kinds],
  );

  // The length is checked because `every` is true for an empty list, which would make the button
  // offer to clear a choice that isn't there.
  const hasAll = (suggestions: RelationshipSuggestion[]) =>
    suggestions.length > 0 && suggestions.every((suggestion) => chosen.has(suggestion));
  /** Chooses all of them, or none when all are chosen. */
  const turn = (suggestions: RelationshipSuggestion[]) => {
    // `next` is the choice without the given suggestions, and whatever else was chosen stays in
    // it. If one of three is chosen, `hasAll` is false and all three get added; on the next turn
    // it is true and the three are gone.
    const next = new Set(chosen);
    for (const suggestion of suggestions) next.delete(suggestion);
    setChosen(hasAll(suggestions) ? next : new Set([...next, ...suggestions]));
  };
  const fold = ({ name }: SuggestionGroup) => setUnfolded(turnId(unfolded, name));
  // Also unfolds the group, since a filter on a folded group would change nothing that the user
  // can see.
  const filter = ({ name }: SuggestionGroup, kind: KindFilter) => {
    setKinds({ ...kinds, [name]: kind });
    setUnfolded(new Set(unfolded).add(name));
  };

  const draw = () => {
    // Remembers which model the suggestions belong to before the wait, to compare it with the
    // active one afterwards.
    const { key } = activeModel();
    setIsDrawing(true);
    // The timer gives the browser time to paint the loading button; calling `onDraw` right here
    // could block the page before that.
    setTimeout(() => {
      setIsDrawing(false);
      // Another model may be on show by now, and in a copy the entities have the same ids.
      if (activeModel().key === key) onDraw([...chosen]);
      else tellUser('다른 모델이 열려 관계선을 그리지 않았습니다.', 'warning');
    }, BUSY_SHOWN_MS);
  };

  const columns: ResultColumn<Row>[] = [
    column('choice', '', '0 0 2.5rem', (suggestion) => (
      <Checkbox
        aria-label={`${suggestion.sourceEntityName} → ${suggestion.targetEntityName}`}
        checked={chosen.has(suggestion)}
        onChange={() => turn([suggestion])}
      />
    )),
    column('parent', '부모(PK)', 2, (suggestion) => (
      <End name={suggestion.sourceEntityName} attribute={suggestion.matchedParentAttributeName} />
    )),
    column('arrow', '→', '0 0 2.5rem', () => '→'),
    column('child', '자식(FK)', 2, (suggestion) => (
      <End name={suggestion.targetEntityName} attribute={suggestion.matchedAttributeName} />
    )),
    column('kind', '관계', '0 0 5rem', (suggestion) =>
      isIdentifying(suggestion) ? <Chip tone="purple">식별</Chip> : <Chip>비식별</Chip>,
    ),
    column('confidence', '신뢰도', '0 0 4.5rem', ({ confidence }) => (
      <ConfidenceChip confidence={confidence} />
    )),
    column('reason', '추정 근거', 2, ({ shortReason, reasons }) => (
      <span title={reasons.join('\n')}>{shortReason || reasons[0] || '-'}</span>
    )),
  ];

  // The two bulk buttons differ in reach. The one for identifying relationships replaces the
  // choice and searches `all`, so it also picks those hidden for low confidence; the other turns
  // only what is `listed` and leaves the rest of the choice alone. The number on the draw button
  // counts hidden choices too, as they are drawn as well.
  return (
    <>
      <div className="flex shrink-0 flex-wrap items-center gap-2">
        <span className="grow">
          {isRecommendedOnly
            ? `${all.length}개의 후보 중 신뢰도가 '보통' 이상인 항목들을 추천합니다.`
            : `${all.length}개의 모든 잠재적 관계를 보여줍니다.`}
        </span>
        <Checkbox checked={isRecommendedOnly} onChange={onRecommendedOnlyChange}>
          추천만 보기
        </Checkbox>
        <Button size="xs" onClick={() => setChosen(new Set(all.filter(isIdentifying)))}>
          식별 관계만 선택
        </Button>
        <Button size="xs" disabled={listed.length === 0} onClick={() => turn(listed)}>
          {hasAll(listed) ? '모두 해제' : '모두 선택'}
        </Button>
        <Button size="xs" variant="solid" disabled={chosen.size === 0} loading={isDrawing} onClick={draw}>
          관계선 생성 ({chosen.size})
        </Button>
      </div>
      <ResultTable
        label="추정된 관계"
        rows={rows}
        columns={columns}
        rowKey={(row) => (isGroup(row) ? row.name : `${row.sourceEntityId} ${row.targetEntityId}`)}
        rowHeight={44}
        emptyText="추천할 관계가 없습니다. 나머지 후보는 '추천만 보기'를 해제하면 보입니다."
        onPress={(row) => (isGroup(row) ? fold(row) : turn([row]))}
        isMarked={(row) => !isGroup(row) && chosen.has(row)}
        wideRow={(row) =>
          isGroup(row) && (
            <GroupHeading
              group={row}
              isUnfolded={unfolded.has(row.name)}
              kind={kinds[row.name] ?? 'ALL'}
              isChosen={hasAll(row.suggestions)}
              onFold={() => fold(row)}
              onChoose={() => turn(row.suggestions)}
              onFilter={(kind) => filter(row, kind)}
            />
          )
        }
      />
    </>
  );
}

/**
 * Wraps a cell that only knows suggestions. For a group it returns false, which React renders as
 * nothing; the content of such a row comes from `wideRow`.
 */
const column = (
  key: string,
  header: string,
  width: number | string,
  cell: (suggestion: RelationshipSuggestion) => React.ReactNode,
): ResultColumn<Row> => ({ key, header, width, cell: (row) => !isGroup(row) && cell(row) });

const End = ({ name, attribute }: { name: string; attribute: string }) => (
  <>
    <div className="truncate font-medium" title={name}>
      {name}
    </div>
    <div className="truncate text-xs text-quiet" title={attribute}>
      {attribute}
    </div>
  </>
);

interface GroupHeadingProps {
  group: SuggestionGroup;
  isUnfolded: boolean;
  kind: KindFilter;
  /**
   * True only if the whole group is chosen, whatever kind is being shown; the checkbox likewise
   * turns the whole group.
   */
  isChosen: boolean;
  onFold: () => void;
  onChoose: () => void;
  onFilter: (kind: KindFilter) => void;
}

const KINDS: [KindFilter, label: string][] = [
  ['ALL', '총'],
  ['IR', '식별'],
  ['NR', '비식별'],
];

function GroupHeading({ group, isUnfolded, kind, isChosen, onFold, onChoose, onFilter }: GroupHeadingProps) {
  const Chevron = isUnfolded ? ChevronDown : ChevronRight;
  return (
    <>
      <button type="button" aria-label={`${group.name} 펼치기`} aria-expanded={isUnfolded} onClick={onFold}>
        <Chevron size={16} />
      </button>
      <Checkbox aria-label={`${group.name} 모두 선택`} checked={isChosen} onChange={onChoose} />
      <strong className="truncate" title={group.name}>
        {group.name}
      </strong>
      {KINDS.map(([each, label]) => {
        // Counted from the suggestions that passed the confidence filter, so the numbers shrink
        // when only recommended ones are shown.
        const { length } = ofKind(group.suggestions, each);
        // A kind that the group lacks gets no button, so these buttons can't filter a group down
        // to nothing.
        if (length === 0) return null;
        return (
          <button
            key={each}
            type="button"
            aria-pressed={kind === each}
            className={classNames('chip', kind === each ? 'chip-blue' : 'chip-gray')}
            onClick={() => onFilter(each)}
          >
            {each === 'ALL' ? `${label} ${length}개` : `${label} ${length}`}
          </button>
        );
      })}
    </>
  );
}
