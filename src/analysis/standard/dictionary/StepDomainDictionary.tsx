/*
 * Describes domains for the shared DictionaryScreen: which candidates it lists, how a field
 * becomes text and how edited text becomes fields again. Length and precision are two fields of a
 * domain but share one column here, so textOf joins them and read takes them apart.
 */
import { writeSize } from '@/model/attributes/typeText';
import { type DictionaryDescription, DictionaryScreen } from './DictionaryScreen';
import { readLength } from './dictionaryFiles';
import { RowName } from './RowName';

const MOST_SHOWN = 2;

const DOMAINS: DictionaryDescription<'domainDictionary', 'name' | 'dataType' | 'length'> = {
  list: 'domainDictionary',
  title: '도메인사전',
  noun: '도메인',
  subject: '도메인이',
  object: '도메인을',
  note: 'Step 3에서 추출된 도메인 후보입니다. 도메인명/데이터타입을 편집하고 사전에 등록하세요.',
  needs: '도메인명과 데이터타입',
  candidatesOf: ({ domainCandidates }) => domainCandidates,
  fields: ['name', 'dataType', 'length'],
  textOf: ({ length, precision, ...domain }, field) =>
    field === 'length' ? writeSize({ dataLength: length, dataPrecision: precision }) : domain[field],
  // The empty precision comes first and readLength overrides it only when the text has one: "10,2"
  // gives 10 and 2, whereas "10" clears an earlier precision.
  read: ({ length }) => ({ precision: '', ...readLength(length) }),
  columns: (editor) => [
    editor.column('name', '도메인명', {
      cell: (domain) => <RowName name={domain.name} isMarked={domain.manuallyEdited} />,
    }),
    editor.column('dataType', '데이터타입', { cell: (domain) => <RowName name={domain.dataType} /> }),
    editor.column('length', '길이', { width: 0.6 }),
    {
      key: 'usageCount',
      header: '사용빈도',
      text: (domain) => String(domain.usageCount || 1),
      value: (domain) => domain.usageCount || 1,
      width: '0 0 6rem',
    },
    {
      key: 'matchingAttributes',
      header: '매칭 속성',
      text: ({ matchingAttributes = [] }) => matchingAttributes.join(', '),
      // From the third name on, the cell ends in "..." and only the title has the whole list; an
      // empty list shows "-".
      cell: ({ matchingAttributes: names = [] }) => (
        <span title={names.join(', ')}>
          {names.slice(0, MOST_SHOWN).join(', ') || '-'}
          {names.length > MOST_SHOWN && '...'}
        </span>
      ),
      width: 2,
    },
  ],
  fileName: 'domain_dictionary',
  headings: ['도메인명', '데이터타입', '길이', '사용빈도', '매칭속성'],
};

export const StepDomainDictionary = () => <DictionaryScreen about={DOMAINS} />;
