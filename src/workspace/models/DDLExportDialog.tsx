/*
 * Lets the user choose scope, dialect and options, shows the DDL they lead to and hands it to the
 * clipboard or a file. The dialog keeps the choices, while `useScript` keeps the last result and
 * tells whether it still fits them. Copying and saving are open only for a script that does.
 * Counts, remarks and failures come from the same result as the preview.
 */
import { Check } from 'lucide-react';
import { useEffect, useId, useState } from 'react';
import { copyText } from '@/core/bus/copyText';
import { saveScript } from '@/core/host/saveScript';
import { useAppSelector } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { DATABASES } from '@/exchange/ddl/databases';
import { type DDLGenerateOptions, type GeneratedDDL, generateDDL } from '@/exchange/ddl/generateDDL';
import { generateProjectDDL } from '@/exchange/ddl/generateProjectDDL';
import type { DatabaseKind } from '@/model/sql/reservedWords';
import { Alert, Button, Checkbox, Dialog, FormItem, Input, Segment, Select } from '@/ui/kit';
import SqlEditor from '@/ui/sql/SqlEditor';
import { useFleeting } from '@/ui/useFleeting';
import type { WindowProps } from '@/workspace/commands/openWindow';
import { Lines } from './Findings';

type Scope = 'model' | 'project';
/**
 * `'made' in result` tells the two apart. The dialect is kept with the script, because the choice
 * in the dialog may have moved on before the next script is made.
 */
type Result = { made: GeneratedDDL & { modelCount?: number; dbType: DatabaseKind } } | { failure: string };

const DIALECTS = Object.entries(DATABASES).map(([value, { label }]) => ({
  value: value as DatabaseKind,
  label,
}));

/**
 * `as const` keeps the names as literal keys, so `options[name]` is known to be a boolean.
 */
const SWITCHES = [
  ['dropIfExists', 'DROP TABLE 포함'],
  ['includeComments', '주석(COMMENT) 포함'],
  ['includeFK', 'FK 제약조건 포함'],
] as const;

const PREVIEW_DELAY_MS = 300;
const COPIED_SHOWN_MS = 2000;

/** Shows the script that makes the tables of a model, or of its whole project, to copy or to save. */
export default function DDLExportDialog({ isOpen, onClose }: WindowProps) {
  const id = useId();
  const [scope, setScope] = useState<Scope>('model');
  const [options, setOptions] = useState<DDLGenerateOptions>({
    dbType: 'postgresql',
    dropIfExists: false,
    includeComments: true,
    includeFK: true,
    schemaName: '',
  });
  // Switching the schema off leaves the typed name in `options` and only empties what goes to
  // `useScript`, so the name is back when it is switched on again.
  const [hasSchema, setHasSchema] = useState(false);
  const [fileName, setFileName] = useState('');
  const [isCopied, setIsCopied] = useFleeting<boolean>(COPIED_SHOWN_MS);
  const projectName = useAppSelector((state) => state.base.common.modelInfo.projectNm);
  // The name is trimmed before the request is made, so a blank typed after `dbo` doesn't ask for a
  // new script.
  const { result, isCurrent } = useScript(isOpen, scope, {
    ...options,
    schemaName: hasSchema ? options.schemaName.trim() : '',
  });
  // During the delay this is still the former result, so the preview doesn't go empty at each
  // change.
  const made = result && 'made' in result ? result.made : undefined;
  const script = made?.ddl ?? '';
  // Also false after a failure, since `script` is empty then.
  const canTake = isCurrent && !!script;

  // For Oracle, a project named Shop gives `Shop_oracle.sql` in project scope. The model scope, or
  // a project without a name, gives `model_oracle.sql`.
  const usualName = `${(scope === 'project' && projectName) || 'model'}_${options.dbType}.sql`;
  // Spreads the options of this render, so fields that change in one event belong in one call.
  const change = (fields: Partial<DDLGenerateOptions>) => setOptions({ ...options, ...fields });

  const copy = async () => {
    if (await copyText(script)) setIsCopied(true);
  };
  const save = () => {
    // What `beginFile` returns for the dialect goes above the script with an empty line between;
    // the preview and the copy go without it. `filter(Boolean)` drops a missing or empty
    // beginning, so the file doesn't start with blank lines. `options.dbType` is the dialect of
    // the script here, because saving needs `canTake`.
    const file = [DATABASES[options.dbType].beginFile?.(script), script].filter(Boolean).join('\n\n');
    // A name of blanks only gives way to the usual one, which the field shows as its placeholder.
    return saveScript(file, fileName.trim() || usualName);
  };

  // Enter in the file name field doesn't pass through the disabled button, so it checks `canTake`
  // itself. The empty preview explains itself only when a script was made without content; a
  // failure is told at the left.
  return (
    <Dialog isOpen={isOpen} width={900} onClose={onClose} onRequestClose={onClose}>
      <h4>DDL 내보내기</h4>
      <div className="mt-4 flex h-[560px] max-h-[65vh] gap-5">
        <div className="-m-1 flex w-[260px] shrink-0 flex-col gap-4 overflow-y-auto p-1">
          <FormItem label="범위" className="mb-0">
            <Segment value={scope} onChange={([next]) => setScope(next as Scope)} className="w-full">
              <Segment.Item value="model" className="grow">
                현재 모델
              </Segment.Item>
              <Segment.Item value="project" className="grow">
                현재 프로젝트
              </Segment.Item>
            </Segment>
            {scope === 'project' && projectName && (
              <p className="mt-1 text-xs text-quiet">프로젝트: {projectName}</p>
            )}
          </FormItem>
          <FormItem label="DBMS" htmlFor={`${id}-dbms`} className="mb-0">
            <Select
              inputId={`${id}-dbms`}
              aria-label="DBMS"
              options={DIALECTS}
              value={DIALECTS.find(({ value }) => value === options.dbType)}
              onChange={(next) => next && change({ dbType: next.value })}
              isSearchable={false}
            />
          </FormItem>
          <fieldset className="flex flex-col gap-1.5">
            <legend className="mb-2 font-bold">옵션</legend>
            {SWITCHES.map(([name, label]) => (
              <Checkbox key={name} checked={options[name]} onChange={(isOn) => change({ [name]: isOn })}>
                {label}
              </Checkbox>
            ))}
            <Checkbox checked={hasSchema} onChange={setHasSchema}>
              스키마명 지정
            </Checkbox>
            {hasSchema && (
              <Input
                aria-label="스키마명"
                value={options.schemaName}
                placeholder="예: public, dbo"
                onChange={({ target }) => change({ schemaName: target.value })}
              />
            )}
          </fieldset>
          <FormItem label="파일명" htmlFor={`${id}-file`} className="mb-0">
            <Input
              id={`${id}-file`}
              value={fileName}
              placeholder={usualName}
              onChange={({ target }) => setFileName(target.value)}
              onEnter={() => canTake && void save()}
            />
          </FormItem>
          {made && <Summary {...made} />}
          {result && 'failure' in result && (
            <Alert type="danger" showIcon className="text-sm">
              {result.failure}
            </Alert>
          )}
        </div>
        <div className="flex min-w-0 flex-1 flex-col">
          <h6 className="mb-2">DDL 미리보기</h6>
          {script ? (
            <SqlEditor label="DDL 미리보기" value={script} className="flex-1" />
          ) : (
            <p className="flex flex-1 items-center justify-center rounded-md border border-gray-200 text-quiet dark:border-gray-600">
              {made && '모델에 엔터티가 없거나 DDL을 생성할 수 없습니다.'}
            </p>
          )}
          {made && made.remarks.length > 0 && (
            <Alert type="warning" className="mt-3 text-sm">
              <strong>확인할 항목 ({made.remarks.length}건)</strong>
              <Lines texts={made.remarks} />
            </Alert>
          )}
        </div>
      </div>
      <div className="dialog-buttons">
        <Button onClick={onClose}>취소</Button>
        <Button disabled={!canTake} icon={isCopied && <Check />} onClick={() => void copy()}>
          {isCopied ? '복사됨' : '복사'}
        </Button>
        <Button isDefault variant="solid" disabled={!canTake} onClick={() => void save()}>
          다운로드
        </Button>
      </div>
    </Dialog>
  );
}

/**
 * The script, a little after the last change of the choices or of the models. Until then it is that of the former
 * choices, and not `isCurrent`.
 */
function useScript(isOpen: boolean, scope: Scope, options: DDLGenerateOptions) {
  // `of` is the request that the result was made for, in the form of `wanted`.
  const [latest, setLatest] = useState<{ of: string; result: Result }>();
  const active = useAppSelector((state) => state.base.common.modelInfo);
  const models = useAppSelector((state) => state.base.common.multiModelData);
  const { dbType, dropIfExists, includeComments, includeFK, schemaName } = options;
  // As text, requests compare by content; `options` is a new object at each render and would never
  // equal the former one.
  const wanted = JSON.stringify([active.key, scope, options]);

  useEffect(() => {
    if (!isOpen) return;
    // Put together from single fields, so that the effect can depend on those. With `options`
    // itself as a dependency, each stored result would render anew, start the effect again and
    // never come to rest.
    const chosen = { dbType, dropIfExists, includeComments, includeFK, schemaName };
    const timer = setTimeout(() => {
      try {
        const made =
          scope === 'project'
            ? generateProjectDDL(active, Object.values(models), chosen)
            : generateDDL(active, chosen);
        setLatest({ of: wanted, result: { made: { ...made, dbType } } });
      } catch (error) {
        logError('DDL 생성 오류:', error);
        const failure = messageFor(error, 'DDL을 생성하지 못했습니다.');
        // The failure replaces the former script, so an old one isn't left standing beside the
        // message.
        setLatest({ of: wanted, result: { failure } });
      }
    }, PREVIEW_DELAY_MS);
    // Each change drops the run that is still waiting, so several changes less than 300 ms apart
    // make one script. The making itself runs in one go, so an older result can't arrive after a
    // newer one.
    return () => clearTimeout(timer);
  }, [isOpen, scope, active, models, dbType, dropIfExists, includeComments, includeFK, schemaName, wanted]);
  return { result: latest?.result, isCurrent: latest?.of === wanted };
}

function Summary({
  modelCount = 1,
  tableCount,
  fkCount,
  commentCount,
  dbType,
}: GeneratedDDL & { modelCount?: number; dbType: DatabaseKind }) {
  // The last entry is the least count that is shown. One model with 3 tables and no foreign keys
  // or comments gives only the line 테이블: 3개; the models are counted from 2 on, and the tables even
  // at 0.
  const counts: [string, number, least: number][] = [
    ['모델', modelCount, 2],
    ['테이블', tableCount, 0],
    ['FK', fkCount, 1],
    ['주석', commentCount, 1],
  ];
  return (
    <Alert type="success" className="text-sm">
      <strong>생성 결과</strong>
      {counts
        .filter(([, count, least]) => count >= least)
        .map(([name, count]) => (
          <p key={name}>
            ✓ {name}: {count}개
          </p>
        ))}
      <p>DBMS: {DATABASES[dbType].label}</p>
    </Alert>
  );
}
