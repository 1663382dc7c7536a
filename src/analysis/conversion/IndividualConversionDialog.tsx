/*
 * Lets the user put the physical name of one table or column together from its words. The text of
 * split words is the source: each change of it rebuilds the word rows, and from rows and text the
 * physical name, the domain group and the data type are derived anew on each render. A word can be
 * registered in the standard without leaving the window, and for a column InfotypeTable offers the
 * data types of the domain group. Nothing reaches the caller before the confirmation, which hands
 * over a single result marked as made by hand.
 */
import { useMemo, useState } from 'react';
import { fetchStandardWords, PUBLIC_STANDARD, registerStandardWord } from '@/account/client/dictionary';
import type { Infotype } from '@/core/state/commonState';
import { useAppSelector } from '@/core/state/store';
import { useNameDecomposition } from '@/core/state/useNameDecomposition';
import { logError } from '@/core/support/logging';
import { Button, Dialog, Input, Table } from '@/ui/kit';
import { type Conversion, type ConversionRow, domainGroupFinder, infotypeText } from './convertNames';
import { InfotypeTable } from './InfotypeTable';
import { buildWordRows, type WordSplitRow, wholeName } from './wordRows';
import './conversion.css';

interface Props {
  row: ConversionRow;
  onClose: () => void;
  /**
   * Called at most once per confirmation, before onClose, and not at all when the text holds no
   * word.
   */
  onConfirm: (result: Conversion) => void;
}

/**
 * The order has to match the cells of WordRow: the word, the three inputs of FIELDS, the fault,
 * the status.
 */
const COLUMNS = ['단어명', '물리명(약어명)', '단어 설명', '단어 영문', '검증내용', '등록상태'];

/** Converts one name word by word. Words that the standard lacks can be registered on the way. */
export function IndividualConversionDialog({ row, onClose, onConfirm }: Props) {
  const isOfColumn = row.attrId !== undefined;
  const { words, domainGroup, infotype } = useAppSelector(({ base }) => base.common.dictionary);
  const userId = useAppSelector(({ auth }) => auth.user.userId);
  const { decomposeTableName, decomposeColumnName, tableRule, columnRule } = useNameDecomposition();
  // Worked out once, when the window opens. Later edits of the text are matched against these same
  // candidates.
  const [candidates] = useState(() => (isOfColumn ? decomposeColumnName : decomposeTableName)(row.name));
  // Takes the first key of the first candidate and shows its underscores as blanks, so 고객_번호
  // becomes "고객 번호". Without a candidate the text starts empty.
  const [text, setText] = useState(() => Object.keys(candidates[0] ?? {})[0]?.replaceAll('_', ' ') ?? '');
  const [rows, setRows] = useState(() => buildWordRows(text, candidates, words));
  const [chosen, setChosen] = useState<Infotype>();

  const findGroup = useMemo(() => domainGroupFinder(domainGroup), [domainGroup]);
  // The last word decides the domain group: "성별 번호" is looked up by 번호. The trim matters while
  // typing, since a trailing blank would otherwise make the last word empty.
  const group = isOfColumn ? findGroup(text.trim().split(/\s+/).at(-1) ?? '') : undefined;
  const infotypes = group ? infotype.filter(({ dmnGrpNm }) => dmnGrpNm === group.dmnGrpNm) : [];
  // Looks a type up by name in the list of the current group. InfotypeTable compares objects by
  // identity, so the selected one has to come out of this list and not from the object that was
  // chosen earlier, which a reload may have replaced.
  const named = (name: string | undefined) => infotypes.find(({ inftpNm }) => inftpNm === name);
  // A type that was chosen for another domain group doesn't count.
  const selected = named(chosen?.inftpNm) ?? named(group?.repInftpNm);
  // A column without a matching type keeps the data type that it has.
  const dataType = selected ? infotypeText(selected) : row.dataType;
  const physicalName = wholeName(rows, isOfColumn ? columnRule : tableRule);

  // The rows so far go along with the new text, so that buildWordRows gets to see what the user
  // has entered in them.
  const split = (next: string) => {
    setText(next);
    setRows(buildWordRows(next, candidates, words, rows));
  };
  // An edit clears the status, since that told of the word as it was before. After a failed
  // registration this brings the button back.
  const edit = (index: number, fields: Partial<WordSplitRow>) =>
    setRows(rows.map((word, i) => (i === index ? { ...word, ...fields, status: '' } : word)));
  // The reply finds its rows by the word and not by an index, because the text may have been split
  // anew while the request ran. A word that stands in the name twice gets the status in both rows,
  // and one that is gone changes nothing. Once known, a word stays known, even if a later
  // registration fails.
  const register = async (word: WordSplitRow) => {
    // The user may go on writing meanwhile.
    const tell = (status: WordSplitRow['status']) =>
      setRows((now) =>
        now.map((each) =>
          each.wordName === word.wordName
            ? { ...each, status, isKnown: each.isKnown || status === '등록됨' }
            : each,
        ),
      );
    tell('등록 중');
    const entry = {
      name: word.wordName,
      physicalName: word.physicalName.trim(),
      meaning: word.description,
      english: word.englishWord,
    };
    try {
      const { status } = await registerStandardWord(entry, userId, PUBLIC_STANDARD);
      tell(status === 'success' ? '등록됨' : '등록실패');
      // Loads the words again so that the dictionary in the store can take in the new one. Nothing
      // waits for it: the row already shows its success.
      if (status === 'success') void fetchStandardWords();
    } catch (error) {
      // A thrown error ends in the same status as a reply that reports no success, so the row
      // never stays at 등록 중.
      logError('Failed to register word:', error);
      tell('등록실패');
    }
  };
  const confirm = () => {
    // The check for rows is needed because every() is true for an empty list: a name without words
    // would count as complete.
    if (rows.length > 0) {
      // One word without a physical name makes the result incomplete, blanks counting as none. A
      // complete result made by hand is left alone by a run over all names, while an incomplete
      // one is converted again.
      onConfirm({
        name: row.name,
        formerName: row.physicalName,
        physicalName,
        isComplete: rows.every((word) => word.physicalName.trim()),
        dataType: isOfColumn ? dataType : undefined,
        domainGroup: group?.dmnGrpNm,
        isByHand: true,
      });
    }
    onClose();
  };

  return (
    <Dialog
      isOpen
      width={isOfColumn ? 980 : 860}
      contentClassName="conversion-window"
      shouldCloseOnOverlayClick={false}
      onClose={onClose}
      onRequestClose={onClose}
    >
      <h4>{isOfColumn ? '컬럼명 개별 전환' : '테이블명 개별 전환'}</h4>
      <dl className="conversion-facts">
        <dt>표준명</dt>
        <dd>{PUBLIC_STANDARD}</dd>
        <dt>전환대상</dt>
        <dd>{row.name}</dd>
        <dt>단어분리</dt>
        <dd>
          <Input
            size="sm"
            autoFocus
            aria-label="단어분리"
            value={text}
            onChange={({ target }) => split(target.value)}
            onEnter={confirm}
          />
        </dd>
        {isOfColumn && (
          <>
            <dt>도메인그룹</dt>
            <dd>{group?.dmnGrpNm}</dd>
          </>
        )}
        <dt>물리명</dt>
        <dd className="font-mono">{physicalName}</dd>
        {isOfColumn && (
          <>
            <dt>데이터타입</dt>
            <dd>{dataType}</dd>
          </>
        )}
      </dl>
      <div className="conversion-table">
        <Table compact aria-label="단어">
          <Table.THead>
            <Table.Tr>
              {COLUMNS.map((name) => (
                <Table.Th key={name}>{name}</Table.Th>
              ))}
            </Table.Tr>
          </Table.THead>
          <Table.TBody>
            {rows.map((word, i) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a word may stand in a name twice
              <WordRow key={i} word={word} onEdit={(fields) => edit(i, fields)} onRegister={register} />
            ))}
          </Table.TBody>
        </Table>
      </div>
      {isOfColumn && (
        <InfotypeTable
          group={group?.dmnGrpNm ?? ''}
          infotypes={infotypes}
          selected={selected}
          onSelect={setChosen}
        />
      )}
      <footer className="analysis-footer justify-end">
        <Button size="sm" onClick={onClose}>
          취소
        </Button>
        <Button size="sm" variant="solid" onClick={confirm}>
          확인
        </Button>
      </footer>
    </Dialog>
  );
}

/**
 * The keys are the fields of a word that can be edited; the labels also name the inputs for
 * assistive technology, together with the word.
 */
const FIELDS = {
  physicalName: '물리명(약어명)',
  description: '단어 설명',
  englishWord: '단어 영문',
} as const;

interface WordRowProps {
  word: WordSplitRow;
  onEdit: (fields: Partial<WordSplitRow>) => void;
  onRegister: (word: WordSplitRow) => void;
}

function WordRow({ word, onEdit, onRegister }: WordRowProps) {
  // A physical name of blanks counts as missing. The same text that is shown as the fault also
  // disables the registration.
  const fault = word.physicalName.trim() ? '' : '물리명 없음';
  // The last cell shows the first of these that applies: a status other than 등록 중, the note that a
  // known word can be edited, or the registration button, which turns into a loading one while the
  // request runs.
  const isSending = word.status === '등록 중';
  return (
    <Table.Tr>
      <Table.Td className="w-1/4 min-w-28 wrap-anywhere">{word.wordName}</Table.Td>
      {Object.entries(FIELDS).map(([field, label]) => (
        <Table.Td key={field} className="min-w-28">
          <Input
            size="xs"
            aria-label={`${word.wordName} ${label}`}
            value={word[field as keyof typeof FIELDS]}
            onChange={({ target }) => onEdit({ [field]: target.value })}
          />
        </Table.Td>
      ))}
      <Table.Td className="whitespace-nowrap text-amber-700 dark:text-amber-400">{fault}</Table.Td>
      <Table.Td>
        {(!isSending && word.status) ||
          (word.isKnown ? (
            '수정가능'
          ) : (
            <Button size="xs" disabled={!!fault} loading={isSending} onClick={() => onRegister(word)}>
              등록가능
            </Button>
          ))}
      </Table.Td>
    </Table.Tr>
  );
}
