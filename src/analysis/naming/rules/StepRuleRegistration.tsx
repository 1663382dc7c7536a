/*
 * Shows the naming rules as a table in which the user can switch, edit, add and delete them. The
 * rows are not a state of their own: buildNamingRuleEntries works them out from the results of the
 * three steps, and an alteration hands a whole new list to withEntries and then to change. Local
 * state covers just the ticks, the entry in the editor and the delete question. Registering goes
 * through run(), and registeredAt in the step's result decides whether a later alteration leaves
 * the step completed.
 */
import { Pencil, Plus, Trash2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { ResultFoot } from '@/analysis/results/ResultFoot';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv } from '@/analysis/results/saveResult';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import { listFirst } from '@/model/records/names';
import { Button, Checkbox, DangerQuestion } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { NamingRuleEditor } from './NamingRuleEditor';
import { RegexText } from './RegexText';
import { countRules, type NamingRuleEntry, type NamingRuleSurvey } from './records';
import { buildNamingRuleEntries, newEntry, withEntries } from './ruleEntries';
import './rules.css';

/**
 * The five titles stand in the order of the values that save() puts into each row, so a column has
 * to be moved in both places.
 */
const CSV_HEADER = '"모델명","구분","명명규칙","검증 정규식","사용 예시"';
const NOTHING: ReadonlySet<string> = new Set();

/**
 * Shortens the examples for the table cell; the text of the column and the CSV join all of them
 * instead.
 */
const examplesText = ({ examples }: NamingRuleEntry): string => listFirst(examples, { separator: ' / ' });

/** Lets the user put the found rules in order, and keeps the active ones as the naming rules of the model. */
export function StepRuleRegistration() {
  const { model, results, result, run, change, goToStep, close } = useStepRun<NamingRuleSurvey, 'step3'>();
  const { step1, step2 } = results;
  const entries = useMemo(
    () => buildNamingRuleEntries({ step1, step2, step3: result }, model.modelName),
    [step1, step2, result, model.modelName],
  );
  // Holds ids rather than entries, since altering an entry makes a new object while its id stays
  // the same.
  const [ticked, setTicked] = useState(NOTHING);
  // Undefined means that the editor is closed. The editor is keyed by the entry's id, so opening
  // another entry starts it afresh instead of keeping what was typed.
  const [edited, setEdited] = useState<NamingRuleEntry>();
  const [isDeleting, setIsDeleting] = useState(false);
  // Stands behind the hooks because React needs the same hooks on each render. It asks step 1
  // alone, so entries kept in step 3 stay hidden too while step 1 has no rules.
  if (countRules(step1?.namingRules) === 0) {
    return (
      <div className="result-empty">
        <p className="mb-3">먼저 명명규칙 후보 도출 및 검증을 실행해주세요.</p>
        <Button size="sm" onClick={() => goToStep('step2')}>
          Step 2로 이동
        </Button>
      </div>
    );
  }

  const chosen = entries.filter(({ id }) => ticked.has(id));
  const active = entries.filter(({ isActive }) => isActive);
  // An entry is new as long as its id is not in the list: newEntry() sets one that has not been
  // kept yet, while the pencil button sets one of the rows.
  const isNew = edited && !entries.some(({ id }) => id === edited.id);
  // Each alteration passes through here. Before the first registration registeredAt is missing and
  // completed becomes false, so editing alone doesn't finish the step; afterwards it stays true.
  const keep = (next: NamingRuleEntry[]) =>
    change({ ...withEntries(results, next), completed: !!result?.registeredAt });
  // Keeps the order of the list. An id that isn't there changes nothing, which is why saveEdited
  // has to append a new entry itself.
  const replace = (entry: NamingRuleEntry) => keep(entries.map((old) => (old.id === entry.id ? entry : old)));
  const saveEdited = (entry: NamingRuleEntry) => {
    // isNew belongs to the render in which the editor was open, so the message below still fits
    // after keep() has put the entry into the list.
    if (isNew) keep([...entries, entry]);
    else replace(entry);
    setEdited(undefined);
    tellUser(isNew ? '규칙이 추가되었습니다.' : '항목이 수정되었습니다.');
  };
  const remove = () => {
    // The ticks are cleared afterwards so that no deleted id stays ticked. The message can still
    // count chosen, which was worked out before the deletion.
    keep(entries.filter(({ id }) => !ticked.has(id)));
    setTicked(NOTHING);
    tellUser(`${chosen.length}개 항목 삭제됨`);
  };
  const save = async () => {
    // Inactive rules are left out of the file, so a list with nothing but inactive rules gives a
    // warning and no download.
    if (active.length === 0) return tellUser('다운로드할 항목이 없습니다.', 'warning');
    await saveCsv(
      datedName('명명규칙사전', model.modelName),
      CSV_HEADER,
      active.map(({ modelName, categoryLabel, pattern, regex, examples }) => [
        modelName,
        categoryLabel,
        pattern,
        regex,
        examples.join(' / '),
      ]),
    );
  };

  const columns: ResultColumn<NamingRuleEntry>[] = [
    {
      key: 'isActive',
      header: '활성',
      value: ({ isActive }) => Number(isActive),
      // Takes effect at once through replace(), without the editor and without registering.
      cell: (entry) => (
        <Checkbox
          aria-label={`활성: ${entry.pattern}`}
          checked={entry.isActive}
          onChange={(isActive) => replace({ ...entry, isActive })}
        />
      ),
      width: '0 0 4rem',
    },
    {
      key: 'categoryLabel',
      header: '구분',
      text: ({ categoryLabel }) => categoryLabel,
      // The look follows the beginning of the category key: entityLogicalName and
      // entityPhysicalName share one class, the attribute categories the other.
      cell: ({ category, categoryLabel }) => (
        <span className={category.startsWith('entity') ? 'rule-for-entity' : 'rule-for-attribute'}>
          {categoryLabel}
        </span>
      ),
      width: '0 0 7.5rem',
    },
    { key: 'pattern', header: '명명규칙', text: ({ pattern }) => pattern, width: 2 },
    {
      key: 'regex',
      header: '검증 정규식',
      text: ({ regex }) => regex,
      cell: ({ regex }) => <RegexText regex={regex} />,
      width: 2,
    },
    {
      key: 'examples',
      header: '사용 예시',
      text: ({ examples }) => examples.join(' / '),
      cell: (entry) => examplesText(entry),
      width: 2,
    },
    {
      key: 'edit',
      header: '편집',
      cell: (entry) => (
        <Button size="xs" variant="plain" title="편집" icon={<Pencil />} onClick={() => setEdited(entry)} />
      ),
      width: '0 0 4rem',
    },
  ];

  return (
    <>
      <StepHead runLabel="사전 등록" onRun={() => run()}>
        <strong>명명규칙 사전 ({active.length}개 활성)</strong>
      </StepHead>
      <ResultView
        label="명명규칙 사전"
        rows={entries}
        columns={columns}
        rowKey={({ id }) => id}
        ticks={{ ticked, onTick: setTicked }}
        classOf={({ isActive }) => !isActive && 'rule-inactive'}
        figures={<span>전체 {entries.length}개 규칙</span>}
        actions={() => (
          <>
            <Button size="xs" icon={<Plus />} onClick={() => setEdited(newEntry(model.modelName))}>
              규칙 추가
            </Button>
            {chosen.length > 0 && (
              <Button size="xs" icon={<Trash2 />} onClick={() => setIsDeleting(true)}>
                선택 삭제 ({chosen.length})
              </Button>
            )}
            <SaveButton onSave={save}>CSV</SaveButton>
          </>
        )}
        emptyText="명명규칙이 없습니다"
      />
      <ResultFoot label="등록일시" timestamp={result?.registeredAt}>
        <span>
          전체 {entries.length}개 규칙 | 활성 {active.length}개
        </span>
        <Button size="xs" onClick={() => goToStep('step2')}>
          이전 단계
        </Button>
        <Button size="xs" onClick={close}>
          닫기
        </Button>
      </ResultFoot>
      {edited && (
        <NamingRuleEditor
          key={edited.id}
          entry={edited}
          title={isNew ? '규칙 추가' : '규칙 편집'}
          onSave={saveEdited}
          onClose={() => setEdited(undefined)}
        />
      )}
      <DangerQuestion
        isOpen={isDeleting}
        title="규칙 삭제"
        message={`선택된 ${chosen.length}개 항목을 삭제하시겠습니까?`}
        onConfirm={remove}
        onClose={() => setIsDeleting(false)}
      />
    </>
  );
}
