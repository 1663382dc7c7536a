/*
 * Describes the settings pages of a model as plain data and works out what a page shows for the
 * values stored with it. Each schema lists fields, and fields refer to one another by key and
 * code, as enabledBy does. A page's stored values first go through shownValues, which fills in
 * defaults. The result is what isFieldEnabled expects, and textFor picks the wording for a single
 * value of it. The functions leave their arguments unchanged and keep no state.
 */
import { UNHEEDED } from '@/analysis/criteria/Unheeded';
import { isRecord } from '@/core/support/nested';
import { NAMING_OPTIONS } from '@/model/attributes/decomposeName';

/** What a field says, either always or by the code that is chosen. */
type Text = string | Record<string, string>;

/**
 * Values by field key. The value of a group is a record of its own, under the group's key, that
 * holds its members by theirs.
 */
export type SettingsValues = Record<string, unknown>;

export interface SettingsField {
  /**
   * Names the value in the stored record. Codes made by codesOf start with it and enabledBy
   * conditions refer to it, so after a renaming the values already stored under the old key are no
   * longer found.
   */
  key: string;
  title: string;
  kind: 'radios' | 'checks' | 'select' | 'text' | 'dictionary' | 'group';
  /** Label by stored code. */
  options?: Record<string, string>;
  /** Shown, and stored with the first change of the page, while the model has no value. */
  defaultValue?: unknown;
  isRequired?: boolean;
  /** A list of a few short words. */
  isNarrow?: boolean;
  placeholder?: string;
  /**
   * A record is looked up by the chosen code in textFor, and may hold a fallback entry for values
   * that match no code.
   */
  description?: Text;
  help?: Text;
  /** Its value is kept, but nothing goes by it yet. */
  isUnheeded?: boolean;
  /** The field is open only while another one has, or lists, one of these codes. */
  enabledBy?: { key: string; codes: string[] };
  /** The members of a group. */
  fields?: SettingsField[];
}

export interface SettingsSchema {
  title: string;
  introduction: string;
  /** What the user must not rely on yet. */
  notice?: string;
  fields: SettingsField[];
}

/**
 * Shared by the table name and the column name. Each adds its own option4, whose text says which
 * of the two is typed in, and then passes the whole through codesOf for its own prefix.
 */
const NAME_HELP = {
  option1: '논리 명칭을 그대로 사용합니다. 추가적인 변경이 없습니다.',
  option2: '표준단어를 사용하며, 선택적으로 접두어나 접미어를 추가할 수 있습니다.',
  option3: '표준용어를 사용하며, 선택적으로 접두어나 접미어를 추가할 수 있습니다.',
};

/** Codes carry the name of their field: "tableName_option1". */
const codesOf = (key: string, texts: Record<string, string>): Record<string, string> =>
  Object.fromEntries(Object.entries(texts).map(([option, text]) => [`${key}_${option}`, text]));

/**
 * The interval and the history count use numbers as option keys. JavaScript turns these into
 * strings and lists them in ascending order, whatever order they are written in, which is why the
 * defaults are the string '10'. The help of autoSave names no text for autoSave_option2, so that
 * choice gets the fallback entry.
 */
const saveOption: SettingsSchema = {
  title: '저장옵션',
  introduction: '클라우드에 모델 저장 옵션을 설정할 수 있습니다.',
  notice: '준비 중: 이 옵션은 모델에 보관되지만 아직 저장에 적용되지 않습니다. 모델은 직접 저장해주세요.',
  fields: [
    {
      key: 'autoSave',
      title: '자동 저장',
      kind: 'radios',
      isRequired: true,
      options: codesOf('autoSave', { option1: '자동 저장 사용', option2: '자동 저장 사용 안 함' }),
      defaultValue: 'autoSave_option2',
      description: '작성 중인 모델 데이터를 클라우드로 자동 저장할 수 있습니다.',
      help: {
        autoSave_option1: '자동 저장이 활성화되었습니다.',
        '': '자동 저장이 비활성화되었습니다.',
      },
    },
    {
      key: 'autoSaveInterval',
      title: '저장 간격',
      kind: 'select',
      isNarrow: true,
      options: { 5: '5초', 10: '10초', 30: '30초' },
      defaultValue: '10',
      placeholder: '주기 선택',
      description: '자동 저장 주기를 지정합니다.',
      help: {
        5: '5초 간격으로 저장합니다.',
        10: '10초 간격으로 저장합니다.',
        30: '30초 간격으로 저장합니다.',
      },
      enabledBy: { key: 'autoSave', codes: ['autoSave_option1'] },
    },
    {
      key: 'savePreview',
      title: '미리보기 이미지 저장',
      kind: 'radios',
      isRequired: true,
      options: codesOf('savePreview', {
        option1: '모델 닫을 때 저장',
        option2: '저장 시에만',
        option3: '미리보기 이미지 저장 안 함',
      }),
      defaultValue: 'savePreview_option1',
      description: '모델 저장 시 미리보기 이미지가 함께 저장되게 합니다.',
      help: codesOf('savePreview', {
        option1: '모델을 닫을 때 미리보기 이미지가 저장됩니다.',
        option2: '모델을 저장할 때 미리보기 이미지가 저장됩니다.',
        option3: '미리보기 이미지를 저장하지 않습니다.',
      }),
    },
    {
      key: 'saveDiagramHistory',
      title: '모델 다이어그램 이력 저장',
      kind: 'radios',
      isRequired: true,
      options: codesOf('saveDiagramHistory', { option1: '이력 저장', option2: '이력 저장 안 함' }),
      defaultValue: 'saveDiagramHistory_option1',
      description: '모델 다이어그램의 이력을 저장하고, 필요 시 재현할 수 있게 합니다.',
    },
    {
      key: 'saveDiagramHistoryCount',
      title: '저장 이력 최대 개수',
      kind: 'select',
      isNarrow: true,
      options: { 10: '최근 10개', 20: '최근 20개' },
      defaultValue: '10',
      placeholder: '개수 선택',
      description: '저장되는 이력 최대 개수를 지정합니다.',
      enabledBy: { key: 'saveDiagramHistory', codes: ['saveDiagramHistory_option1'] },
    },
    {
      key: 'shareWithGroup',
      title: '공유그룹 과제에 모델 공유',
      kind: 'radios',
      isRequired: true,
      options: codesOf('shareWithGroup', { option1: '공유', option2: '공유 안 함' }),
      defaultValue: 'shareWithGroup_option1',
      description: '저장 시 현 공유그룹 과제로 모델 공유합니다. ',
    },
  ],
};

/**
 * Choices on the page level open the groups below them. As modelingTarget is a list, both of its
 * groups can be open at once, and with its default of an empty list neither is. wordSeparator has
 * a narrower condition than the group around it: with columnName_option3 the prefix and suffix are
 * open but the separator is not, since only columnName_option2 is among its codes.
 */
const physicalConversion: SettingsSchema = {
  title: '물리전환',
  introduction: '논리모델을 물리모델로 전환 또는 표현할때, 적용할 설정 정보를 지정합니다.',
  fields: [
    {
      key: 'modelingTarget',
      title: '모델링 대상',
      isUnheeded: true,
      kind: 'checks',
      isRequired: true,
      options: codesOf('modelingTarget', {
        option1: '데이터베이스 테이블',
        option2: '범용데이터모델 뷰(테이블)',
      }),
      defaultValue: [],
      description: '모델링 대상을 선택합니다.',
      help: codesOf('modelingTarget', {
        option1: '• 물리모델 결과물을 테이블 생성문(DDL)로 출력합니다.',
        option2: '• 물리모델 결과물을 뷰 생성문(DDL)으로 출력합니다.',
      }),
    },
    {
      key: 'dbSettings',
      title: '데이터베이스 설정',
      isUnheeded: true,
      kind: 'group',
      description: '출력 테이블 생성문을 위한 데이터베이스 정보를 등록합니다. ',
      enabledBy: { key: 'modelingTarget', codes: ['modelingTarget_option1'] },
      fields: [
        {
          key: 'dbmsType',
          title: 'DBMS 종류',
          kind: 'select',
          isRequired: true,
          isNarrow: true,
          options: { Oracle: 'Oracle', MySQL: 'MySQL', PostgreSQL: 'PostgreSQL' },
          placeholder: 'DBMS 종류 선택',
          help: '사용할 DBMS를 선택하세요.',
        },
        {
          key: 'dbName',
          title: 'DB명',
          kind: 'text',
          placeholder: 'DB명 입력',
          help: 'DDL이 생성될 데이터베이스 이름을 입력하세요.',
        },
        {
          key: 'schemaName',
          title: '스키마명',
          kind: 'text',
          placeholder: '스키마명 입력',
          help: '테이블이 생성될 스키마 이름을 입력해주세요.',
        },
      ],
    },
    {
      key: 'systemSettings',
      title: '시스템 설정',
      isUnheeded: true,
      kind: 'group',
      enabledBy: { key: 'modelingTarget', codes: ['modelingTarget_option2'] },
      fields: [
        {
          key: 'systemName',
          title: '시스템명',
          kind: 'select',
          isRequired: true,
          isNarrow: true,
          options: { '시스템 1': '시스템 1', '시스템 2': '시스템 2', '시스템 3': '시스템 3' },
          placeholder: '시스템명 선택',
          help: '범용데이터모델을 사용하는 시스템명을 입력하세요.',
        },
        {
          key: 'viewPrefix',
          title: '뷰 접두어',
          kind: 'text',
          isRequired: true,
          placeholder: '뷰 접두어 입력',
          help: '뷰생성문에 적용할 뷰 접두어를 입력하세요.',
        },
      ],
    },
    {
      key: 'tableName',
      title: '테이블명',
      kind: 'radios',
      options: codesOf('tableName', NAMING_OPTIONS),
      defaultValue: 'tableName_option1',
      help: codesOf('tableName', { ...NAME_HELP, option4: '사용자가 직접 물리 테이블명을 입력합니다.' }),
    },
    {
      key: 'tableNameSettings',
      title: '테이블명 설정',
      kind: 'group',
      enabledBy: { key: 'tableName', codes: ['tableName_option2', 'tableName_option3'] },
      fields: [
        {
          key: 'tableNamePrefix',
          title: '접두어',
          kind: 'text',
          placeholder: '접두어',
          help: "예를 들어, 고객(CUSTOMER)에 접두어 'TB_' 를 추가하면 TB_CUSTOMER로 표시됩니다.",
        },
        {
          key: 'tableNameSuffix',
          title: '접미어',
          kind: 'text',
          placeholder: '접미어',
          help: "예를 들어, 고객(CUSTOMER)에 접미어 '_IF' 를 추가하면 CUSTOMER_IF로 표시됩니다.",
        },
      ],
    },
    {
      key: 'columnName',
      title: '컬럼명',
      kind: 'radios',
      options: codesOf('columnName', NAMING_OPTIONS),
      defaultValue: 'columnName_option1',
      help: codesOf('columnName', { ...NAME_HELP, option4: '사용자가 직접 물리 컬럼명을 입력합니다.' }),
    },
    {
      key: 'columnNameSettings',
      title: '컬럼명 설정',
      kind: 'group',
      enabledBy: { key: 'columnName', codes: ['columnName_option2', 'columnName_option3'] },
      fields: [
        { key: 'columnNamePrefix', title: '접두어', kind: 'text', placeholder: '접두어' },
        { key: 'columnNameSuffix', title: '접미어', kind: 'text', placeholder: '접미어' },
        {
          key: 'wordSeparator',
          title: '단어구분자',
          kind: 'text',
          placeholder: '단어구분자',
          defaultValue: '_',
          enabledBy: { key: 'columnName', codes: ['columnName_option2'] },
        },
      ],
    },
    {
      key: 'dataType',
      title: '데이터타입',
      isUnheeded: true,
      kind: 'radios',
      options: codesOf('dataType', {
        option1: '사용자 직접 입력',
        option2: '표준 도메인 사용',
        option3: '표준 인포타입 사용',
      }),
      defaultValue: 'dataType_option1',
      description: {
        ...codesOf('dataType', {
          option1: '사용자가 직접 데이터타입을 입력합니다.',
          option2:
            '표준 도메인으로 정의된 데이터타입을 사용합니다. (단, 컬럼명이 표준 용어에 도메인이 정의되어야 함)',
          option3: '표준 인포타입으로 정의된 데이터타입을 사용합니다.',
        }),
        '': '',
      },
    },
  ],
};

/**
 * A file field that is open while infTgt is set to upload. Its key must also be a key of
 * DICTIONARIES in dictionaries.ts, where the sheet name and columns are looked up by it. The
 * description puts the particle 을 behind the title, which suits a title ending in a consonant, as
 * 사전 does.
 */
const dictionary = (key: string, title: string): SettingsField => ({
  key,
  title,
  kind: 'dictionary',
  description: `${title}을 업로드 합니다.`,
  enabledBy: { key: 'infTgt', codes: ['infTgt_option3'] },
});

/**
 * infTgt divides the page: option1, the default, opens nothing further, option2 opens the standard
 * name, and option3 opens the five dictionaries. The dictionaries' condition is written in
 * dictionary(), so a change to these codes has to be made there too.
 */
const standardInterface: SettingsSchema = {
  title: '표준연계',
  introduction:
    '모델의 엔터티/속성을 물리 명칭으로 전환 또는 표현할때, 표준 정보를 연계할 수 있게 설정할 수 있습니다.',
  notice: UNHEEDED,
  fields: [
    {
      key: 'infTgt',
      title: '연계대상',
      kind: 'radios',
      isRequired: true,
      options: codesOf('infTgt', {
        option1: '연계 대상 없음',
        option2: '표준관리시스템',
        option3: '표준사전 파일 업로드',
      }),
      defaultValue: 'infTgt_option1',
      description: '연계 여부 및 대상을 지정합니다.',
      help: codesOf('infTgt', {
        option1: '물리전환 필요 없거나, 사용자가 직접 물리명칭을 입력하는 경우 연계하지 않습니다. ',
        option2: '표준관리 시스템에서 관리되고 있는 표준사전을 연계합니다. ',
        option3: '표준사전 파일을 업로드하고, 업로드한 표준정보로 물리 명칭을 전환합니다. ',
      }),
    },
    {
      key: 'standardName',
      title: '표준명',
      kind: 'select',
      options: { openstandard: '공개표준', standard2: '사용자1표준', standard3: '사용자2표준' },
      defaultValue: '',
      placeholder: '표준명 선택',
      description: '표준명을 지정합니다.',
      enabledBy: { key: 'infTgt', codes: ['infTgt_option2'] },
    },
    dictionary('wordDictionary', '단어사전'),
    dictionary('termDictionary', '용어사전'),
    dictionary('domainDictionary', '도메인사전'),
    dictionary('domainGroupDictionary', '도메인그룹사전'),
    dictionary('infotypeDictionary', '인포타입사전'),
  ],
};

/** The pages of the settings that travel with a model. */
export const MODEL_SETTINGS = { saveOption, physicalConversion, standardInterface };

/**
 * Lets radios and selects, which hold one code, be treated like checks, which hold a list. A
 * missing value becomes [undefined], which matches no code.
 */
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [value]);

/** `text` for the chosen code, or for each of several. Codes it does not know count as no choice. */
export function textFor(text: Text | undefined, value: unknown): string {
  // A fixed text ignores the value, and a field without text gives an empty string, so callers
  // need no check of their own.
  if (text === undefined || typeof text === 'string') return text ?? '';
  // Stored numbers and strings meet here, so 10 finds the text under '10'. Object.hasOwn keeps a
  // value such as 'toString' from matching something inherited. With both codes of modelingTarget
  // chosen, the help has two lines, in the order of the value and not of the options. If nothing
  // matches, the record's fallback entry is used, or else the general prompt to choose.
  const codes = listOf(value).map(String);
  const lines = codes.filter((code) => Object.hasOwn(text, code)).map((code) => text[code]);
  return lines.length > 0 ? lines.join('\n') : (text[''] ?? '옵션을 선택해주세요.');
}

/** What the page shows: the stored values, and the defaults of those that are missing. */
export function shownValues(fields: SettingsField[], stored: SettingsValues): SettingsValues {
  // Starts from an empty record and goes by the fields, so stored keys that no field of the page
  // names are left out.
  const shown: SettingsValues = {};
  for (const { key, defaultValue, fields: members } of fields) {
    // A group whose stored value is missing or not a record counts as empty, so its members still
    // get their defaults.
    const own = isRecord(stored[key]) ? stored[key] : {};
    // Spreading own first keeps stored members that the schema does not list, and the recursion
    // then adds defaults. A stored { columnNamePrefix: 'C_' } in columnNameSettings becomes {
    // columnNamePrefix: 'C_', wordSeparator: '_' }.
    const group = members && { ...own, ...shownValues(members, own) };
    // The ?? lets a stored false, 0, empty text or empty list stand as a value. Only null and
    // undefined give way to the default, so a user who clears a text does not get the default
    // back.
    const value = group ?? stored[key] ?? defaultValue;
    // Groups with nothing in them are left out. On an untouched model tableNameSettings is
    // therefore absent, as its members have no defaults, while columnNameSettings appears as {
    // wordSeparator: '_' }.
    if (value !== undefined && (!group || Object.keys(group).length > 0)) shown[key] = value;
  }
  return shown;
}

/**
 * Needs the values of the whole page with defaults filled in. On an untouched model
 * saveDiagramHistoryCount is open because shownValues supplies saveDiagramHistory_option1; the
 * bare stored values would close it. Members of a group need the page's values as well, not the
 * group's: wordSeparator depends on columnName, which lies outside its group. For a list, one
 * matching code is enough. The state of a surrounding group is not considered here, so a caller
 * has to ask about that separately.
 */
export const isFieldEnabled = ({ enabledBy }: SettingsField, shown: SettingsValues): boolean =>
  !enabledBy || listOf(shown[enabledBy.key]).some((code) => enabledBy.codes.includes(String(code)));
