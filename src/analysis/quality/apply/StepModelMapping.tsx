/*
 * Lets the user settle the target attribute for each surveyed column, by automatic matching, by
 * hand or from a file. The list shown comes from useMappings; each change writes a whole new list
 * into the step's result through decide, which takes back the saved state until the user saves
 * again. A mapping with a reason counts as unmapped, one without may still lack its entity or
 * attribute. Export and import go through mappingFile, and an import is stored unsaved too, to be
 * looked over first.
 */
import { Download, Link2, Plus, Save, Upload, WandSparkles, X } from 'lucide-react';
import { SearchSelect } from '@/analysis/quality/SearchSelect';
import { datedName, saveJson } from '@/analysis/results/saveResult';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import { pickFile } from '@/core/host/pickFile';
import { UserError } from '@/core/support/UserError';
import { readText } from '@/exchange/json/readText';
import { Blank, Button } from '@/ui/kit';
import { sortRows } from '@/ui/kit/sortRows';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { readMappingFile, writeMappingFile } from './mappingFile';
import { isComplete, matchColumns, type TargetEntity, targetFinder } from './matchColumns';
import type { QualityApply, QualityColumnMapping } from './records';
import { sourceKey } from './sourceColumns';
import { useMappings } from './useMappings';

const REMOVED = '사용자 제거';
const NOT_IN_FILE = '매핑 파일에 없음';

const nameOf = (name: string, physicalName: string) => (physicalName ? `${name} (${physicalName})` : name);

/**
 * Whatever goes wrong in reading, the user gets one message that he can understand.
 */
const readFile = (file: File): Promise<string> =>
  readText(file).catch(() => {
    throw new UserError('매핑 파일을 읽을 수 없습니다.');
  });

/** Decides to which attribute the figures of each surveyed column go. */
export function StepModelMapping() {
  const { results, result, model, change, run } = useStepRun<QualityApply, 'step2'>();
  const { columns, targets, mappings, survey, surveyedKey } = useMappings();
  const find = targetFinder(targets);
  if (!results.step1 || columns.length === 0) {
    return (
      <Blank
        lines={['조사 결과를 먼저 가져와주세요.', 'Step 1에서 CSV 업로드 또는 품질조사 결과를 선택해주세요.']}
      />
    );
  }
  const { step1 } = results;
  // Tells just that a column hasn't been left out: a mapping whose attribute is still to be chosen
  // is among these, and is counted, saved and exported with them.
  const mapped = mappings.filter(({ reason }) => !reason);
  const isSaved = result?.completed;
  // Labels, each once. More than one makes the model show up in the entity choices and widens its
  // column.
  const modelNames = [...new Set(targets.map(({ modelLabel }) => modelLabel))];

  // Hand edits and automatic matching end here. Setting completed to false brings back the hint to
  // save, and surveyedKey ties the decisions to the results they were made for.
  const decide = (next: QualityColumnMapping[]) => change({ mappings: next, surveyedKey, completed: false });
  // Finds the mapping by identity, so it must be the very object from the present list: a copy
  // would match nothing and change nothing. The part is spread last, so an undefined in it clears
  // a reason or target, and any edit makes the mapping a manual one.
  const set = (mapping: QualityColumnMapping, part: Partial<QualityColumnMapping>) =>
    decide(
      mappings.map((other) => (other === mapping ? { ...mapping, matchType: 'manual', ...part } : other)),
    );
  const tellMatches = (matched: number) =>
    tellUser(`자동 매핑 완료: ${matched}개 성공, ${columns.length - matched}개 미매핑`);
  const matchAll = () => {
    // Returns before anything is decided, so that matching without open models doesn't replace the
    // present mappings.
    if (targets.length === 0) return tellUser('모델 정보가 없습니다. 모델을 먼저 열어주세요.', 'warning');
    // The earlier decisions are not handed over here, unlike in importFile: the new list takes the
    // place of choices and removals made by hand.
    const matches = matchColumns(columns, targets, survey);
    decide(matches);
    tellMatches(matches.filter(isComplete).length);
  };
  // Stores the list as it is on the screen, unfinished mappings included. This is where completed
  // becomes true.
  const save = () =>
    run(({ say }) => {
      say('매핑이 저장되었습니다.');
      return { mappings, surveyedKey, completed: true };
    });
  const exportFile = () => {
    // Columns with a reason are not written, which is why importFile has to work out for itself
    // which ones the file lacks.
    const text = writeMappingFile(mapped, step1, model);
    void saveJson(datedName('품질매핑'), text, '매핑 파일이 다운로드되었습니다.');
  };
  const importFile = async () => {
    const file = await pickFile('.json');
    // The user closed the file chooser: nothing is run and the mappings stay.
    if (!file) return;
    await run(async ({ say }) => {
      // Reading happens inside the run, so that an unreadable file fails the run instead of
      // leaving a promise rejected on its own.
      const read = readMappingFile(await readFile(file), columns, targets);
      say(`${read.length}개의 매핑을 가져왔습니다.`);
      // The file has no columns that were taken out: matched anew, they would come back.
      const others = columns.map(
        ({ tableName: sourceTable, columnName: sourceColumn }): QualityColumnMapping => ({
          sourceTable,
          sourceColumn,
          matchType: 'manual',
          reason: NOT_IN_FILE,
        }),
      );
      // There is an entry in others for each column, even for those in the file, so the file's own
      // entries stand behind. With columns A and B and a file that has A, the list is A and B as
      // not in the file, then A as read.
      const decided = [...others, ...read];
      return { mappings: matchColumns(columns, targets, survey, decided), surveyedKey, completed: false };
    });
  };

  // The model is named only where several are open, to tell entities of the same name apart.
  const entityName = ({ entityName: name, physicalName, modelLabel }: TargetEntity) =>
    nameOf(name, physicalName) + (modelNames.length > 1 ? ` - ${modelLabel}` : '');
  const entities = sortRows(targets, { key: 'entityName', order: 'asc' });
  const tableColumns: ResultColumn<QualityColumnMapping>[] = [
    { key: 'table', header: '테이블명', text: ({ sourceTable }) => sourceTable },
    { key: 'column', header: '컬럼명', text: ({ sourceColumn }) => sourceColumn },
    { key: 'arrow', header: '→', cell: () => '→', width: '0 0 2.5rem' },
    {
      key: 'model',
      header: '모델명',
      cell: ({ target }) => find(target).entity?.modelLabel ?? '-',
      width: modelNames.length > 1 ? 2 : 0.8,
    },
    {
      key: 'entity',
      header: '대상 엔터티',
      width: 1.5,
      // The order of the cases matters: a reason wins over everything, an automatic match is plain
      // text, and the rest can be chosen. To change an automatic match the user removes it and
      // adds it again, as both clicks go through set and leave it manual. Choosing another entity
      // builds a new target without attrId, since the old attribute belongs to the old entity.
      cell: (mapping) => {
        const { entity } = find(mapping.target);
        if (mapping.reason) return <span className="text-quiet">{mapping.reason}</span>;
        if (mapping.matchType === 'auto') return entity?.physicalName || entity?.entityName;
        return (
          <SearchSelect
            aria-label={`${mapping.sourceColumn} 대상 엔터티`}
            placeholder="-- 선택 --"
            options={entities}
            value={entity ?? null}
            getOptionValue={({ modelKey, entityId }) => sourceKey(modelKey, entityId)}
            getOptionLabel={entityName}
            onChange={(chosen) =>
              set(mapping, {
                target: chosen ? { modelKey: chosen.modelKey, entityId: chosen.entityId } : undefined,
              })
            }
          />
        );
      },
    },
    {
      key: 'attribute',
      header: '대상 속성',
      width: 1.5,
      // Follows the same cases as the entity cell. The list stays disabled until an entity is
      // found, and a choice keeps the target's model and entity and replaces the attribute alone;
      // clearing it leaves the mapping unfinished.
      cell: (mapping) => {
        const { entity, attribute } = find(mapping.target);
        if (mapping.reason) return null;
        if (mapping.matchType === 'auto') return attribute?.physicalName || attribute?.text;
        return (
          <SearchSelect
            aria-label={`${mapping.sourceColumn} 대상 속성`}
            placeholder="-- 선택 --"
            isDisabled={!entity}
            options={sortRows(entity?.attributes ?? [], { key: 'text', order: 'asc' })}
            value={attribute ?? null}
            getOptionValue={({ id }) => id}
            getOptionLabel={({ text, physicalName }) => nameOf(text, physicalName)}
            onChange={(chosen) =>
              mapping.target && set(mapping, { target: { ...mapping.target, attrId: chosen?.id } })
            }
          />
        );
      },
    },
    {
      key: 'state',
      header: '상태',
      width: '0 0 6rem',
      // The reason is looked at first, so that a removed column is called unmapped and not
      // unfinished.
      cell: (mapping) => {
        if (mapping.reason) return <span className="text-quiet">미매핑</span>;
        if (!isComplete(mapping)) return <span className="quality-warning">미완료</span>;
        return <span className="quality-good">✓ {mapping.matchType === 'auto' ? '자동' : '수동'}</span>;
      },
    },
    {
      key: 'turn',
      header: '',
      width: '0 0 3.5rem',
      // Removing sets a reason and drops the target. Adding clears both, so the row comes back as
      // a manual mapping with nothing chosen.
      cell: (mapping) =>
        mapping.reason ? (
          <Button
            size="xs"
            variant="plain"
            title="수동 매핑 추가"
            icon={<Plus />}
            onClick={() => set(mapping, { reason: undefined, target: undefined })}
          />
        ) : (
          <Button
            size="xs"
            variant="plain"
            title="매핑 제거"
            icon={<X />}
            onClick={() => set(mapping, { reason: REMOVED, target: undefined })}
          />
        ),
    },
  ];

  // The rows with a reason go to the end of the table, so removing a mapping moves its row down
  // and adding it again moves it up.
  return (
    <>
      <StepHead
        runLabel="저장"
        icon={<Save />}
        canRun={mapped.length > 0}
        onRun={save}
        hint={!isSaved && '매핑을 확인한 후 저장하세요'}
      >
        <span>전체: {mappings.length}</span>
        <span>매핑됨: {mapped.length}</span>
        <span>미매핑: {mappings.length - mapped.length}</span>
        <span className="quality-buttons">
          <Button size="xs" icon={<WandSparkles />} onClick={matchAll}>
            자동 매핑
          </Button>
          <Button size="xs" icon={<Upload />} onClick={() => void importFile()}>
            매핑 가져오기
          </Button>
          <Button size="xs" icon={<Download />} disabled={mapped.length === 0} onClick={exportFile}>
            매핑 내보내기
          </Button>
        </span>
      </StepHead>
      {targets.length > 0 ? (
        <p className="text-quiet">
          <Link2 size={14} className="me-1 inline" aria-hidden />
          매핑 대상 모델: {modelNames.join(', ')} ({targets.length}개 엔터티)
        </p>
      ) : (
        <p className="quality-warning">
          열린 모델이 없습니다. 모델을 열면 자동 매핑 기능을 사용할 수 있습니다.
        </p>
      )}
      <ResultTable
        label="매핑"
        rows={[...mapped, ...mappings.filter(({ reason }) => reason)]}
        columns={tableColumns}
        rowKey={({ sourceTable, sourceColumn }) => sourceKey(sourceTable, sourceColumn)}
      />
    </>
  );
}
