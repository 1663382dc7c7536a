/*
 * Lets the user choose the dictionary of a model or project, shows its three lists side by side
 * and one entry next to them, and moves whole dictionaries to and from Excel files. The
 * dictionaries live in the store; the choice, the searches and what is shown are local state here.
 * Panels and details report through setShown, and from that the entry is looked up and the other
 * lists are narrowed to what belongs to it. Choosing another dictionary clears the shown entry and
 * the searches.
 */
import { BookA, Download, Link2, Link2Off, Maximize2, Minimize2, Upload, X } from 'lucide-react';
import { useMemo, useRef, useState } from 'react';
import { changeDictionary } from '@/analysis/standard/dictionary/dictionaryService';
import { pickFile } from '@/core/host/pickFile';
import { useAppSelector } from '@/core/state/store';
import { settleDictionary } from '@/model/dictionary/changeDictionary';
import {
  type DictionaryList,
  EMPTY_DICTIONARY,
  hasEntries,
  keyOf,
} from '@/model/dictionary/standardDictionary';
import { Button, Select } from '@/ui/kit';
import { DictionaryDetails } from './DictionaryDetails';
import { DictionaryPanel } from './DictionaryPanel';
import { DICTIONARY_KINDS, DICTIONARY_LISTS } from './dictionaryKinds';
import { dictionaryNameOf } from './dictionaryNameOf';
import { exportWorkbook, importWorkbook } from './exchangeDictionary';
import { isLinked, type Links, linksOf } from './filterItems';
import '@/analysis/workflow/workflow.css';
import './manager.css';

/** What the pane beside the lists is about: an entry, a new one, or only its list. */
export interface Shown {
  /**
   * With a key it is an existing entry, with isNew an entry still to be written, and with the list
   * alone nothing but the place where the user was.
   */
  list: DictionaryList;
  key?: string;
  isNew?: boolean;
}

const NO_SEARCH: Record<DictionaryList, string> = {
  termDictionary: '',
  wordDictionary: '',
  domainDictionary: '',
};
/**
 * One shared object for the case without links. Looking up a list in it gives undefined, which a
 * panel takes as no narrowing.
 */
const NO_LINKS: Links = {};

interface Props {
  isFullSize: boolean;
  onToggleSize: () => void;
  onClose: () => void;
}

export function DictionaryManager({ isFullSize, onToggleSize, onClose }: Props) {
  const dictionaries = useAppSelector(({ base }) => base.standardDictionary);
  const openModels = useAppSelector(({ base }) => base.common.multiModelData);
  // This is what was picked, and it may name a dictionary that has gone. The code below uses
  // modelKey instead, which falls back to the empty text in that case.
  const [chosenKey, setModelKey] = useState('');
  const [searches, setSearches] = useState(NO_SEARCH);
  const [isFilterOn, setIsFilterOn] = useState(true);
  const [isReading, setIsReading] = useState(false);
  const [shownNow, setShown] = useState<Shown>();
  // A project may get another name meanwhile, and its dictionary with it.
  const modelKey = dictionaries[chosenKey] ? chosenKey : '';
  // An upload that is waiting for its file still sees the modelKey of the render it started in.
  // The ref is renewed on each render and tells it which dictionary is chosen by the time it goes
  // on.
  const latestKey = useRef(modelKey);
  latestKey.current = modelKey;
  // When the chosen dictionary disappears, so does the entry on show. An open form is closed with
  // it and can't write under a key that is no longer there.
  const shown = modelKey ? shownNow : undefined;

  const nameOf = (key: string) => dictionaryNameOf(key, openModels, dictionaries);
  // Dictionaries without entries aren't offered. If the chosen one is among them, the select shows
  // no value.
  const options = Object.entries(dictionaries)
    .filter(([, dictionary]) => hasEntries(dictionary))
    .map(([value, dictionary]) => ({
      value,
      label: nameOf(value),
      counts: DICTIONARY_LISTS.map(
        (list) => `${DICTIONARY_KINDS[list].noun} ${dictionary[list].length.toLocaleString()}`,
      ).join(' | '),
    }));
  const dictionary = dictionaries[modelKey] ?? EMPTY_DICTIONARY;
  const list = shown?.list;
  // The entry is found again by its key whenever the dictionary changes, so the details show its
  // present values. It is undefined for a new entry, for a list alone and once the key is gone.
  const item = useMemo(
    () =>
      list && shown.key !== undefined
        ? dictionary[list].find((each) => keyOf(list, each) === shown.key)
        : undefined,
    [dictionary, list, shown],
  );
  // Names the list that narrows the others, and just while the filter is on and an entry is really
  // there. Otherwise links is NO_LINKS and the panels show all they have.
  const chosen = isFilterOn && item ? list : undefined;
  const links = useMemo(() => (chosen && item ? linksOf(chosen, item) : NO_LINKS), [chosen, item]);

  // An empty key comes from clearing the select and leaves nothing chosen. A real one also has its
  // dictionary settled in the store, so choosing can write as well as read.
  const choose = (key: string) => {
    setModelKey(key);
    setShown(undefined);
    setSearches(NO_SEARCH);
    if (key) changeDictionary(key, settleDictionary);
  };
  // Ends quietly if the user picks no file. The button shows that it is loading just while the
  // workbook is being read, not during the pick.
  const upload = async () => {
    const file = await pickFile('.xlsx,.xls');
    if (!file) return;
    setIsReading(true);
    // The result is the key of the dictionary that was filled, which may differ from the chosen
    // one because a file can name its owner. If nothing was chosen and the file fills project_커머스,
    // that one is opened, unless the user has chosen another in the meantime.
    const target = await importWorkbook(file, modelKey, nameOf);
    setIsReading(false);
    // He may have turned to another dictionary while the file was read.
    if (target && target !== modelKey && latestKey.current === modelKey) choose(target);
  };

  return (
    <>
      <header className="workflow-header">
        <div className="workflow-title">
          <BookA size={18} className="title-icon" aria-hidden />
          <h4>표준사전 관리</h4>
        </div>
        <Button
          size="xs"
          variant="plain"
          title={isFilterOn ? '연관 필터링 켜짐 (클릭하여 끄기)' : '연관 필터링 꺼짐 (클릭하여 켜기)'}
          aria-pressed={isFilterOn}
          active={isFilterOn}
          icon={isFilterOn ? <Link2 /> : <Link2Off />}
          onClick={() => setIsFilterOn(!isFilterOn)}
        />
        <Button
          size="xs"
          variant="plain"
          title={isFullSize ? '축소' : '확대'}
          icon={isFullSize ? <Minimize2 /> : <Maximize2 />}
          onClick={onToggleSize}
        />
        <Button size="xs" variant="plain" title="닫기" icon={<X />} onClick={onClose} />
      </header>
      <div className="manager-body">
        <div className="manager-lists">
          <div className="manager-choice">
            <span>모델/프로젝트 선택</span>
            <Select
              size="sm"
              className="min-w-0 grow"
              placeholder="사전이 있는 모델/프로젝트를 선택하세요"
              aria-label="모델/프로젝트 선택"
              isClearable
              options={options}
              value={options.find(({ value }) => value === modelKey) ?? null}
              formatOptionLabel={({ label, counts }) => (
                <span className="manager-option">
                  <span>{label}</span>
                  <small>{counts}</small>
                </span>
              )}
              onChange={(option) => choose(option?.value ?? '')}
            />
          </div>
          {options.length === 0 && (
            <p className="text-quiet">등록된 사전이 없습니다. 표준분석을 먼저 실행해주세요.</p>
          )}
          {modelKey && (
            <div className="manager-panels">
              {DICTIONARY_LISTS.map((each) => (
                <DictionaryPanel
                  key={each}
                  modelKey={modelKey}
                  list={each}
                  items={dictionary[each]}
                  search={searches[each]}
                  onSearch={(search) => setSearches({ ...searches, [each]: search })}
                  belongs={links[each]}
                  isLinked={!!chosen && isLinked(each, chosen)}
                  shownKey={each === list ? shown?.key : undefined}
                  onShow={setShown}
                />
              ))}
            </div>
          )}
        </div>
        <DictionaryDetails modelKey={modelKey} shown={shown} item={item} onShow={setShown} />
      </div>
      <footer className="manager-footer">
        <span>사전 묶음:</span>
        {modelKey && (
          <Button
            size="sm"
            icon={<Download />}
            title="전체 사전을 Excel 파일로 내보내기"
            onClick={() => void exportWorkbook(modelKey)}
          >
            Excel 내보내기
          </Button>
        )}
        <Button
          size="sm"
          icon={<Upload />}
          loading={isReading}
          title="Excel 파일에서 사전 가져오기 (파일에 모델 정보 포함)"
          onClick={() => void upload()}
        >
          Excel 가져오기
        </Button>
        <span className="grow" />
        <Button size="sm" onClick={onClose}>
          닫기
        </Button>
      </footer>
    </>
  );
}
