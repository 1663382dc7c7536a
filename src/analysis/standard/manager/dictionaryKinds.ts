import { BookType, type LucideIcon, Shapes, WholeWord } from 'lucide-react';
import type { Tone } from '@/analysis/structure/frame/Chip';
import { typeText } from '@/model/attributes/typeText';
import type { DictionaryItem, DictionaryList } from '@/model/dictionary/standardDictionary';

/** One field of an entry, as it is shown and edited. */
export interface DictionaryField {
  field: string;
  label: string;
  isRequired?: boolean;
  isMono?: boolean;
  /** A list is edited with commas between its texts. */
  kind?: 'long' | 'list' | 'number';
}

export interface DictionaryKind<List extends DictionaryList = DictionaryList> {
  noun: string;
  /** With the particle that messages need. */
  subject: string;
  title: string;
  tone: Tone;
  icon: LucideIcon;
  fields: readonly DictionaryField[];
  /** What a row says: a name, and below it two facts, the second one a code. */
  linesOf(item: DictionaryItem<List>): readonly [name: string, fact: string, code: string];
  /** Stands above the rows. */
  legend: string;
}

const description: DictionaryField = { field: 'description', label: '설명', kind: 'long' };

/** The three lists of a dictionary, in the order in which they stand everywhere. */
export const DICTIONARY_KINDS: { [List in DictionaryList]: DictionaryKind<List> } = {
  termDictionary: {
    noun: '용어',
    subject: '용어가',
    title: '용어사전',
    tone: 'blue',
    icon: BookType,
    fields: [
      { field: 'logicalNameKr', label: '논리명 (한글)', isRequired: true },
      { field: 'logicalNameEn', label: '논리명 (영어)' },
      { field: 'physicalName', label: '물리명', isRequired: true, isMono: true },
      { field: 'words', label: '구성단어', kind: 'list' },
      { field: 'domainName', label: '도메인명' },
      description,
      { field: 'changeReason', label: '변경 사유' },
      { field: 'sources', label: '출처', kind: 'list' },
    ],
    linesOf: (term) => [term.logicalNameKr, term.logicalNameEn, term.physicalName],
    legend: '논리명 · 물리명',
  },
  wordDictionary: {
    noun: '단어',
    subject: '단어가',
    title: '단어사전',
    tone: 'green',
    icon: WholeWord,
    fields: [
      { field: 'logicalWordKr', label: '논리명 (한글)', isRequired: true },
      { field: 'logicalWordEn', label: '논리명 (영어)' },
      { field: 'physicalWord', label: '물리명', isRequired: true, isMono: true },
      description,
    ],
    linesOf: (word) => [word.logicalWordKr, word.logicalWordEn, word.physicalWord],
    legend: '논리명 · 물리명',
  },
  domainDictionary: {
    noun: '도메인',
    subject: '도메인이',
    title: '도메인사전',
    tone: 'amber',
    icon: Shapes,
    fields: [
      { field: 'name', label: '도메인명', isRequired: true },
      { field: 'dataType', label: '데이터타입', isRequired: true, isMono: true },
      { field: 'length', label: '길이', kind: 'number' },
      { field: 'precision', label: '소수점', kind: 'number' },
      description,
      { field: 'matchingAttributes', label: '매칭 속성', kind: 'list' },
    ],
    linesOf: ({ name, dataType, length, precision }) => [
      name,
      '',
      typeText({ dataType, dataLength: length || '', dataPrecision: precision || '' }),
    ],
    legend: '도메인명 · 데이터타입',
  },
};

export const DICTIONARY_LISTS = Object.keys(DICTIONARY_KINDS) as DictionaryList[];
