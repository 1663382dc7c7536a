/*
 * Collects a script by typing, pasting or from files, has it analysed and hands its tables to the
 * import. All ways of input end in `script`, which `useAnalysis` sends to a worker after a pause.
 * The analysis fills the report, brings up the choices for lines and comments, and unlocks the
 * import button. `files` only lists what was added; what gets imported is the text in the editor,
 * corrections included.
 */
import { X } from 'lucide-react';
import { useEffect, useId, useState } from 'react';
import { projectModelsOf } from '@/analysis/workflow/scope';
import { tellUser } from '@/core/bus/tellUser';
import { pickFiles } from '@/core/host/pickFile';
import { activeModel, listModels } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import type { DDLAnalysis } from '@/exchange/ddl/analyzeDDL';
import type { CommentMapping } from '@/exchange/ddl/buildModelFromDDL';
import { DATABASES } from '@/exchange/ddl/databases';
import { tablesInProject } from '@/exchange/ddl/shareNames';
import { baseNameOf } from '@/exchange/json/parseModelFile';
import { readText } from '@/exchange/json/readText';
import { inWorker } from '@/exchange/worker/inWorker';
import type { ModelRecord } from '@/model/records/model';
import type { DatabaseKind } from '@/model/sql/reservedWords';
import { Button, Dialog, FormItem, Input, Radio, Select } from '@/ui/kit';
import SqlEditor from '@/ui/sql/SqlEditor';
import type { WindowProps } from '@/workspace/commands/openWindow';
import { ALL_LINES, DDLLineChoices, excludedBy, type LineChoice } from './DDLLineChoices';
import { DDLReport, Part } from './DDLReport';
import { importDDL } from './importDDL';

type Dialect = DatabaseKind | 'auto';

const DIALECTS: { value: Dialect; label: string }[] = [
  { value: 'auto', label: '자동 감지' },
  ...(['mysql', 'postgresql', 'oracle', 'mssql'] as const).map((value) => ({
    value,
    label: DATABASES[value].label,
  })),
];

const MAPPINGS: [CommentMapping, string][] = [
  ['logicalName', '주석 → 논리명'],
  ['description', '주석 → 설명'],
  ['both', '주석 → 논리명 + 설명'],
];

/**
 * The pause after the last change of script, dialect or target before a reading starts.
 */
const PARSE_DELAY_MS = 500;
/**
 * A text of this length or more counts as filled without a look: 9,999 spaces are blank, 10,000 go
 * to the analysis.
 */
const LONGEST_BLANK = 10_000;
/** Ends what the file before has left open, as many do with their last procedure. */
const BETWEEN_FILES = '\n\nGO\n\n';

interface ScriptFile {
  name: string;
  text: string;
}

/**
 * Empty texts are dropped first, so they leave no doubled separator: `a`, an empty text and `b`
 * give `a`, one separator and `b`.
 */
const joinFiles = (files: Pick<ScriptFile, 'text'>[]): string =>
  files
    .map(({ text }) => text)
    .filter(Boolean)
    .join(BETWEEN_FILES);

/** Takes tables out of a script: what it holds is shown before any of it comes into a model. */
export default function DDLImportDialog({ isOpen, onClose }: WindowProps) {
  const id = useId();
  // Taken once, at the first render, so the target stays the same model while the dialog is open.
  // `useAnalysis` compares it by identity and relies on this.
  const [current] = useState(activeModel);
  // A model without a key or without nodes isn't offered as a target; the tables then go to a new
  // one.
  const hasCurrent = !!current.key && current.nodes.length > 0;
  const [method, setMethod] = useState<'paste' | 'file'>('paste');
  const [target, setTarget] = useState<'current' | 'new'>(hasCurrent ? 'current' : 'new');
  const [files, setFiles] = useState<ScriptFile[]>([]);
  const [script, setScript] = useState('');
  const [dialect, setDialect] = useState<Dialect>('auto');
  const [modelName, setModelName] = useState('DDL Import');
  const [commentMapping, setCommentMapping] = useState<CommentMapping>('both');
  // Undefined for a new model, so the analysis then gets no known tables of a project.
  const model = target === 'current' ? current : undefined;
  const { analysis, status } = useAnalysis({ isOpen, script, dialect, model });
  // `unwanted` holds positions within one analysis, so the choice remembers in `of` which one it
  // was made for. The switches for the two kinds outlive a new analysis.
  const [lines, setLines] = useState<LineChoice & { of?: DDLAnalysis }>(ALL_LINES);
  // Single foreign keys that were left out mean nothing in another script.
  const lineChoice = lines.of === analysis ? lines : { ...lines, unwanted: ALL_LINES.unwanted };
  // A single parse error makes this 0 and so bars the import, even if other tables were read.
  const tableCount = analysis?.errors.length === 0 ? analysis.parsed.tables.length : 0;

  const removeFile = (position: number) => {
    const { text } = files[position];
    const left = files.toSpliced(position, 1);
    setFiles(left);
    // Tried in this order so that one separator goes along with the text. With A, separator, B in
    // the editor, removing A matches the text with the separator after it and leaves B; removing B
    // matches only the one with the separator in front and leaves A. The bare text fits a file
    // that stands alone. An empty file has put nothing into the script, and its empty part changes
    // nothing.
    const parts = text ? [text + BETWEEN_FILES, BETWEEN_FILES + text, text] : [''];
    // Only the text of this file goes: what was corrected in the others stays.
    setScript((now) => {
      // If none of the parts is found, because the text of the file was edited, the script is
      // joined anew from the files that are left.
      const part = parts.find((each) => now.includes(each));
      return part === undefined ? joinFiles(left) : now.replace(part, () => '');
    });
  };
  const addFiles = async () => {
    const picked = await pickFiles('.sql,.ddl,.txt');
    try {
      // `Promise.all` keeps the order in which the files were picked, whichever is read first. If
      // one can't be read, none of them is added.
      const added = await Promise.all(
        picked.map(async (file) => {
          const text = await readText(file, { isLenient: true });
          // With the line ends that the editor gives back, or `removeFile` wouldn't find the text.
          return { name: file.name, text: text.replaceAll('\r\n', '\n') };
        }),
      );
      // Without a picked file the script and the name stay, and `added[0]` below is sure to exist.
      if (added.length === 0) return;
      // A name that was typed while the files were read stays.
      if (files.length === 0) setModelName((now) => (now === modelName ? baseNameOf(added[0].name) : now));
      // The setters work on the present values, since the editor may have changed while the files
      // were read. Later files go behind the text as it stands, not behind the files as they were
      // read.
      setFiles((now) => [...now, ...added]);
      // The first file takes the place of what was pasted before.
      setScript((now) => joinFiles([{ text: files.length > 0 ? now : '' }, ...added]));
    } catch (error) {
      logError('파일 읽기 오류:', error);
      tellUser('파일 처리 중 오류: 파일 읽기 실패', 'warning');
    }
  };
  const paste = async () => {
    // Reading the clipboard fails if the browser refuses it; that is only logged, and the script
    // stays.
    try {
      const text = await navigator.clipboard.readText();
      // Takes the place of the whole script; an empty clipboard changes nothing.
      if (text) setScript(text);
    } catch (error) {
      logError('클립보드 읽기 실패:', error);
    }
  };
  const chooseMethod = (next: typeof method) => {
    setMethod(next);
    // The text of the files stays in the editor. As the list is empty again, files added later
    // replace that text instead of following it.
    if (next === 'paste') setFiles([]);
  };

  const confirm = () => {
    // Repeats the condition of the disabled button and narrows `analysis` for the lines below.
    if (!analysis || tableCount === 0) return;
    // Not awaited, so the dialog closes while the import is still running. Without a `target` the
    // tables are meant for a new model. If there are several files, the first one gives the source
    // name.
    void importDDL({
      parsed: analysis.parsed,
      target: target === 'current' ? current.key : undefined,
      modelName,
      commentMapping,
      excludedFKIndexes: excludedBy(lineChoice, analysis.foreignKeys),
      sourceFileName: files[0] && baseNameOf(files[0].name),
    });
    onClose();
  };

  // Each change of the line choices is stamped with the analysis on show. That keeps the single
  // exclusions valid until another analysis takes its place. The report needs an analysis; without
  // one, `status` says why.
  return (
    <Dialog isOpen={isOpen} width={900} onClose={onClose} onRequestClose={onClose}>
      <h4>DDL 가져오기</h4>
      <div className="mt-4 flex h-[560px] max-h-[65vh] gap-5">
        <div className="-m-1 flex w-1/2 min-w-0 flex-col gap-3 overflow-y-auto p-1">
          <fieldset>
            <legend className="mb-1.5 font-bold">입력 방법</legend>
            <Radio.Group value={method} onChange={chooseMethod}>
              <Radio value="paste">SQL 텍스트 붙여넣기</Radio>
              <Radio value="file">.sql 파일 업로드</Radio>
            </Radio.Group>
          </fieldset>
          {hasCurrent && (
            <fieldset className="min-w-0">
              <legend className="mb-1.5 font-bold">가져오기 대상</legend>
              <Radio.Group value={target} onChange={setTarget}>
                <Radio value="current">
                  <span className="block truncate" title={current.modelName}>
                    현재 모델에 추가{current.modelName && ` (${current.modelName})`}
                  </span>
                </Radio>
                <Radio value="new">새 모델 생성</Radio>
              </Radio.Group>
            </fieldset>
          )}
          {method === 'file' && (
            <div className="text-sm">
              <Button size="sm" onClick={() => void addFiles()}>
                파일 추가...
              </Button>
              {files.length > 0 && (
                <>
                  <ul className="mt-2 max-h-24 overflow-y-auto">
                    {files.map((file, position) => (
                      // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be chosen twice
                      <li key={position} className="flex items-center justify-between gap-2">
                        <span className="truncate">{file.name}</span>
                        <button
                          type="button"
                          title="파일 제거"
                          aria-label={`${file.name} 제거`}
                          onClick={() => removeFile(position)}
                        >
                          <X size={16} aria-hidden />
                        </button>
                      </li>
                    ))}
                  </ul>
                  <p className="text-xs text-quiet">{files.length}개 파일 선택됨</p>
                </>
              )}
            </div>
          )}
          <div className="flex min-h-[200px] flex-1 flex-col">
            <div className="mb-1.5 flex h-7 items-center justify-between">
              <span className="font-bold">SQL DDL</span>
              {method === 'paste' && (
                <Button size="xs" onClick={() => void paste()}>
                  붙여넣기
                </Button>
              )}
            </div>
            <SqlEditor
              label="SQL DDL"
              value={script}
              onChange={setScript}
              placeholder="CREATE TABLE ... 형식의 DDL을 입력하세요."
              className="flex-1"
            />
          </div>
          <div className="flex gap-3">
            <FormItem label="DBMS" htmlFor={`${id}-dbms`} className="mb-0 flex-1">
              <Select
                inputId={`${id}-dbms`}
                aria-label="DBMS"
                options={DIALECTS}
                value={DIALECTS.find(({ value }) => value === dialect)}
                onChange={(next) => next && setDialect(next.value)}
                isSearchable={false}
              />
            </FormItem>
            {target === 'new' && (
              <FormItem label="모델명" htmlFor={`${id}-name`} className="mb-0 flex-1">
                <Input
                  id={`${id}-name`}
                  value={modelName}
                  placeholder="모델명을 입력하세요"
                  onChange={(event) => setModelName(event.target.value)}
                />
              </FormItem>
            )}
          </div>
        </div>
        <div className="flex min-w-0 flex-1 flex-col">
          <h6 className="mb-2">파싱 결과</h6>
          <div className="flex flex-1 flex-col gap-3 overflow-y-auto rounded-md border border-gray-200 p-3 dark:border-gray-600">
            {analysis ? (
              <DDLReport analysis={analysis}>
                {analysis.foreignKeys.length > 0 && (
                  <Part title="관계선 생성 옵션">
                    <DDLLineChoices
                      foreignKeys={analysis.foreignKeys}
                      choice={lineChoice}
                      onChange={(choice) => setLines({ ...choice, of: analysis })}
                    />
                  </Part>
                )}
                {analysis.hasComments && (
                  <Part title="주석(COMMENT) 매핑">
                    <Radio.Group vertical value={commentMapping} onChange={setCommentMapping}>
                      {MAPPINGS.map(([value, name]) => (
                        <Radio key={value} value={value}>
                          {name}
                        </Radio>
                      ))}
                    </Radio.Group>
                  </Part>
                )}
              </DDLReport>
            ) : (
              <p className="m-auto text-quiet" role="status">
                {status}
              </p>
            )}
          </div>
        </div>
      </div>
      <div className="dialog-buttons">
        <Button onClick={onClose}>취소</Button>
        <Button variant="solid" disabled={tableCount === 0} onClick={confirm}>
          가져오기{tableCount > 0 && ` (${tableCount}개 테이블)`}
        </Button>
      </div>
    </Dialog>
  );
}

interface Reading {
  isOpen: boolean;
  script: string;
  dialect: Dialect;
  /** The model that gets the tables, if there is one. */
  model: ModelRecord | undefined;
}

/** What is in the script as it stands, read a little after the last change; until then, why there is nothing. */
function useAnalysis({ isOpen, script, dialect, model }: Reading): {
  analysis?: DDLAnalysis;
  /**
   * Also filled beside an analysis, but it has a meaning only without one.
   */
  status: string;
} {
  // `of` holds script, dialect and model in this order. An entry without `analysis` is a reading
  // that failed, which tells it from one still under way.
  const [latest, setLatest] = useState<{ of: unknown[]; analysis?: DDLAnalysis }>();
  // To look through a long text at every key would hold up typing.
  const isBlank = script.length < LONGEST_BLANK && !script.trim();
  useEffect(() => {
    if (isBlank || !isOpen) return;
    const run = new AbortController();
    const read = async () => {
      // Noted before the wait, so the result carries the inputs it was read from, whatever the
      // user has typed since.
      const of = [script, dialect, model];
      try {
        // The target itself is left out by its key, so the list holds only the other models of its
        // project.
        const others = model
          ? projectModelsOf(model, listModels()).filter(({ key }) => key !== model.key)
          : [];
        const known = model && tablesInProject(model, others);
        setLatest({ of, analysis: await inWorker('analyzeDDL', [script, dialect, known], run.signal) });
      } catch (error) {
        // An aborted run was given up by the cleanup, so its error is no failure to show or log.
        if (run.signal.aborted) return;
        logError('[DDLImport]', error);
        setLatest({ of });
      }
    };
    const timer = setTimeout(read, PARSE_DELAY_MS);
    // The timer stops a reading that hasn't begun, the abort signals one that has. Both are
    // needed, as a change can come at either time.
    return () => {
      clearTimeout(timer);
      run.abort();
    };
  }, [isOpen, script, dialect, model, isBlank]);
  // Comes before the look at `latest`, so clearing the editor hides the former analysis at once.
  if (isBlank) return { status: '좌측에 DDL을 입력하면 파싱 결과가 표시됩니다.' };
  // Worked out while rendering, so the first changed character already makes the result stale,
  // before the effect has run. Undoing the change makes it current again, since equal texts
  // compare as equal. The model is compared as an object: a new one at each render would never get
  // past 파싱 중.
  const isCurrent = !!latest && [script, dialect, model].every((part, i) => part === latest.of[i]);
  if (!isCurrent) return { status: '파싱 중...' };
  return { analysis: latest.analysis, status: 'DDL을 분석하지 못했습니다.' };
}
