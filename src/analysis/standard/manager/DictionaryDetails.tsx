/*
 * Shows one dictionary entry as a list of facts, or as a form while there is a draft. The draft
 * holds the texts as typed; on saving they are checked for required fields, reduced to the changes
 * by readDraft and handed to saveItem, which adds or updates the entry. What is on show belongs to
 * the parent: the pane asks for another view through onShow, and a new shown value also resets the
 * draft. Whether saving or deleting went through is told to the user by message.
 */
import { MousePointerClick, Pencil, Trash2 } from 'lucide-react';
import { useState } from 'react';
import {
  changeDictionary,
  dictionaryOf,
  registerInDictionary,
} from '@/analysis/standard/dictionary/dictionaryService';
import { Chip } from '@/analysis/structure/frame/Chip';
import { useStateFor } from '@/analysis/structure/frame/useStateFor';
import { tellUser } from '@/core/bus/tellUser';
import { removeItem, settleDictionary, updateItem } from '@/model/dictionary/changeDictionary';
import { followNewKey } from '@/model/dictionary/followNewKey';
import { type DictionaryItem, type DictionaryList, keyOf } from '@/model/dictionary/standardDictionary';
import { Blank, Button, DangerQuestion } from '@/ui/kit';
import { DictionaryFieldInput, DictionaryFieldView } from './DictionaryFields';
import type { Shown } from './DictionaryManager';
import { DICTIONARY_KINDS, type DictionaryField, type DictionaryKind } from './dictionaryKinds';
import { type Draft, draftOf, readDraft } from './draft';

/** Writes an entry into the dictionary, as a new one when it isn't there. Tells the user what came of it. */
function saveItem(modelKey: string, { list, key }: Shown, changes: Partial<DictionaryItem>): boolean {
  // The list is read at the moment of saving, so the check for duplicates doesn't depend on what
  // was last rendered.
  const items: DictionaryItem[] = dictionaryOf(modelKey)[list];
  const former = items.find((each) => keyOf(list, each) === key);
  // The changes may leave out the fields that make up the key, so the key is taken from the merged
  // entry. If just the Korean name of CUST changes, newKey is still CUST.
  const item = { ...former, ...changes } as DictionaryItem;
  const newKey = keyOf(list, item);
  // An entry that keeps its key would otherwise be reported as a duplicate of itself. For a new
  // entry key is undefined, so any key already in the list is refused. The false that is returned
  // leaves the form open with what was typed.
  if (newKey !== key && items.some((each) => keyOf(list, each) === newKey)) {
    tellUser('중복된 항목이 존재합니다.', 'warning');
    return false;
  }
  // This also covers an entry that has gone from the list since the edit began. It is then
  // registered again, made up of the changes alone.
  if (key === undefined || !former) {
    registerInDictionary(modelKey, list, [item], '표준사전');
    tellUser('항목이 추가되었습니다.');
    return true;
  }
  // Only a registered entry keeps this change: others go on following the rows of an analysis.
  changeDictionary(modelKey, (now) => {
    // The entry is still filed under its old key, so the update looks it up by key, and
    // followNewKey comes after it with both keys. If CUST becomes CSTMR, a term made of cust and
    // NO is then made of CSTMR and NO.
    const updated = updateItem(settleDictionary(now), list, key, changes, '표준사전');
    return followNewKey(updated, list, key, newKey);
  });
  tellUser('항목이 수정되었습니다.');
  return true;
}

interface Props {
  modelKey: string;
  shown: Shown | undefined;
  item: DictionaryItem | undefined;
  onShow: (shown: Shown | undefined) => void;
}

/** Shows one entry of the dictionary, and lets the user write it. */
export function DictionaryDetails({ modelKey, shown, item, onShow }: Props) {
  const kind: DictionaryKind | undefined = shown && DICTIONARY_KINDS[shown.list];
  // A new entry has no item to show, so its form opens at once with a draft that isn't filled from
  // one.
  const isAdding = !!shown?.isNew;
  // Another row ends the edit.
  const [draft, setDraft] = useStateFor(shown, kind && isAdding ? draftOf(kind.fields) : undefined);
  const [isAsking, setIsAsking] = useState(false);
  // The hooks stand above this return because React needs them to run in the same order on every
  // render. A new entry has a draft and no item, an entry being read has an item and no draft;
  // with neither, as when just a list is named, the hint is shown.
  if (!shown || !kind || !(item || draft)) {
    return (
      <section className="manager-details">
        <Blank icon={MousePointerClick} lines={['사전 항목을 선택하세요']} />
      </section>
    );
  }

  const { list } = shown;
  // Leaving a new entry has to change what is shown, as there are no facts to go back to. Leaving
  // an edit just drops the draft, and the facts of the same entry appear again.
  const cancel = () => (isAdding ? onShow({ list }) : setDraft(undefined));
  const save = () => {
    if (!draft) return;
    // A field holding nothing but spaces counts as missing. The form stays open, and the message
    // names the missing fields in the order of the form.
    const missing = kind.fields.filter(({ field, isRequired }) => isRequired && !draft[field].trim());
    if (missing.length > 0) {
      tellUser(`필수 항목을 입력해주세요: ${missing.map(({ label }) => label).join(', ')}`, 'warning');
      return;
    }
    const changes = readDraft(kind.fields, draft, item);
    // Without a change nothing is written and no message appears. After a successful save the pane
    // is about the list alone, so it doesn't hold on to a key that the save may have changed.
    if (Object.keys(changes).length === 0) cancel();
    else if (saveItem(modelKey, shown, changes)) onShow({ list });
  };
  const remove = () => {
    // The delete button appears just when there is no draft, so an entry is on show and has a key;
    // the empty text is there for the type.
    changeDictionary(modelKey, (dictionary) => removeItem(dictionary, list, shown.key ?? ''));
    onShow(undefined);
    tellUser('항목이 삭제되었습니다.');
  };

  return (
    <section className="manager-details">
      <header>
        <Chip tone={kind.tone}>{kind.noun}</Chip>
        <h5>{isAdding ? '신규 추가' : draft ? '편집' : '상세 정보'}</h5>
        <span className="grow" />
        {draft ? (
          <>
            <Button size="xs" variant="solid" onClick={save}>
              저장
            </Button>
            <Button size="xs" onClick={cancel}>
              취소
            </Button>
          </>
        ) : (
          <>
            <Button size="xs" icon={<Pencil />} onClick={() => setDraft(draftOf(kind.fields, item))}>
              편집
            </Button>
            <Button size="xs" icon={<Trash2 />} onClick={() => setIsAsking(true)}>
              삭제
            </Button>
          </>
        )}
      </header>
      {draft ? (
        <DictionaryForm fields={kind.fields} draft={draft} onChange={setDraft} onSave={save} />
      ) : (
        item && <DictionaryFacts list={list} item={item} />
      )}
      <DangerQuestion
        isOpen={isAsking}
        title="항목 삭제"
        message="정말 삭제하시겠습니까?"
        onClose={() => setIsAsking(false)}
        onConfirm={remove}
      />
    </section>
  );
}

interface FormProps {
  fields: readonly DictionaryField[];
  draft: Draft;
  onChange: (draft: Draft) => void;
  onSave: () => void;
}

/**
 * The form keeps no state of its own. Each keystroke passes a whole new draft upwards, with one
 * field replaced, and the new value comes back through the props.
 */
const DictionaryForm = ({ fields, draft, onChange, onSave }: FormProps) => (
  <div className="manager-form">
    {fields.map((about, i) => (
      <DictionaryFieldInput
        key={about.field}
        about={about}
        value={draft[about.field]}
        onChange={(value) => onChange({ ...draft, [about.field]: value })}
        onEnter={onSave}
        autoFocus={i === 0}
      />
    ))}
  </div>
);

const MOST_SHOWN = 5;

/**
 * A missing or empty stamp gives a dash; others are written the Korean way in the time zone of the
 * machine.
 */
const timeOf = (stamp: string | undefined): string => (stamp ? new Date(stamp).toLocaleString('ko-KR') : '-');

function DictionaryFacts({ list, item }: { list: DictionaryList; item: DictionaryItem }) {
  const texts = draftOf(DICTIONARY_KINDS[list].fields, item);
  // Entries that have an originalLogicalName show it as their description, but just while the
  // description itself is empty.
  if ('originalLogicalName' in item) texts.description ||= item.originalLogicalName ?? '';
  const attributes = ('matchingAttributes' in item && item.matchingAttributes) || [];
  texts.matchingAttributes = attributes.slice(0, MOST_SHOWN).join(', ');
  // With 7 attributes the first 5 are joined and others is 2, which adds an extra line. With 5 or
  // fewer it is zero or negative and no line follows.
  const others = attributes.length - MOST_SHOWN;
  return (
    <dl className="manager-facts">
      {DICTIONARY_KINDS[list].fields.map(({ field, label, isMono }) => (
        <DictionaryFieldView key={field} label={label} value={texts[field]} mono={isMono} />
      ))}
      {others > 0 && <DictionaryFieldView value={`... 외 ${others}개`} />}
      <DictionaryFieldView label="수동 편집" value={item.manuallyEdited && '예'} highlight="blue" />
      <DictionaryFieldView label="등록일시" value={timeOf(item.registeredAt)} />
      <DictionaryFieldView label="등록경로" value={item.registeredFrom || '-'} highlight="teal" />
      <DictionaryFieldView label="수정일시" value={timeOf(item.updatedAt)} />
      <DictionaryFieldView label="수정경로" value={item.updatedFrom || '-'} highlight="teal" />
    </dl>
  );
}
