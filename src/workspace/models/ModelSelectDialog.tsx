/*
 * Shows models grouped by project with checkboxes and returns the ticked keys, along with a format
 * and a file name where these apply. The selection is one flat list of keys which the top
 * checkbox, the project rows and the model rows all change, so they can't disagree. The offered
 * file name is derived from that list on each render until the user types one. Confirming closes
 * the dialog first and then passes the choice to the caller, which does the actual export or
 * opening.
 */
import { useId, useState } from 'react';
import type { ExcelFormat } from '@/exchange/spreadsheet/sheets';
import { Blank, Button, Checkbox, Dialog, FormItem, Input, Radio } from '@/ui/kit';
import type { WindowProps } from '@/workspace/commands/openWindow';
import {
  fileNameOf,
  groupByProject,
  type ModelChoice,
  type ModelEntry,
  type ModelSelection,
  type ProjectGroup,
} from './modelSelection';
import { ProjectGroupRows } from './ProjectGroupRows';

interface Props extends ModelSelection, WindowProps {
  onConfirm: (choice: ModelChoice) => void;
}

const LAYOUTS: [ExcelFormat, string, string][] = [
  ['table-definition', '테이블 정의서', '모델 개요, 테이블 목록, 컬럼 목록, 관계 목록'],
  ['standard', '백업', 'Model, Nodes, Attrs, Edges'],
];

/** Among many models the chosen one would be out of sight. Its row comes after that of its project. */
function openAtChosen(list: HTMLElement | null): void {
  // React calls a ref function with null on removal, hence the empty fallback. A fully ticked
  // project matches with its own row too, so the last match is a model row as long as the projects
  // are unfolded.
  const ticked = list?.querySelectorAll('label:has(:checked)') ?? [];
  [...ticked].at(-1)?.scrollIntoView({ block: 'nearest' });
}

/** Chooses models to export or to open. */
export default function ModelSelectDialog({
  isOpen,
  mode,
  fileType,
  models,
  defaultFileName = '',
  defaultSelectedKeys = [],
  onClose,
  onConfirm,
}: Props) {
  const nameId = useId();
  // The default keys only set the starting value; later changes of that prop don't reach the
  // selection.
  const [selected, setSelected] = useState(defaultSelectedKeys);
  const [exportFormat, setExportFormat] = useState<ExcelFormat>('table-definition');
  // Undefined until the user types. From then on the typed text wins, even when it has been
  // emptied.
  const [typedName, setTypedName] = useState<string>();
  // Names of the folded projects. It starts empty, so every project is unfolded at first.
  const [collapsed, setCollapsed] = useState<string[]>([]);
  const isExport = mode === 'export';
  const isExcel = fileType === 'excel';
  // The file name of the model on show is offered for that model alone.
  const isOwnFile = selected.every((key) => defaultSelectedKeys.includes(key));
  // With only "a" as default, selecting "a" alone or nothing at all keeps the default name; adding
  // "b" has a name made from both models.
  const offeredName = isOwnFile
    ? defaultFileName
    : fileNameOf(models.filter(({ key }) => selected.includes(key)));
  // The operator must be ??, not ||: with || an emptied field would fill itself with the offered
  // name again at once.
  const fileName = typedName ?? offeredName;

  // Serves a single model as well as a whole project, and never adds a key twice. With a and b
  // selected, ticking a project of b and c gives a, b, c; unticking it leaves a.
  const choose = (entries: ModelEntry[], isChosen: boolean) => {
    const keys = entries.map((entry) => entry.key);
    const others = isChosen ? selected : selected.filter((key) => !keys.includes(key));
    setSelected(isChosen ? [...others, ...keys.filter((key) => !selected.includes(key))] : others);
  };
  const toggleGroup = ({ name }: ProjectGroup) =>
    setCollapsed(
      collapsed.includes(name) ? collapsed.filter((other) => other !== name) : [...collapsed, name],
    );

  const confirm = () => {
    // Enter in the file name field comes here as well, past the disabled button.
    if (selected.length === 0) return;
    onClose();
    // Spreading false or an empty text adds no property. So exportFormat is given only for Excel,
    // and fileName only for an export whose trimmed name isn't empty.
    onConfirm({
      selectedModels: selected,
      ...(isExcel && { exportFormat }),
      ...(isExport && fileName.trim() && { fileName: fileName.trim() }),
    });
  };

  return (
    <Dialog isOpen={isOpen} width={800} onClose={onClose} onRequestClose={onClose}>
      <h4>{isExport ? '내보낼 모델 선택' : '불러올 모델 선택'}</h4>
      {isExport && (
        <FormItem label="파일명" htmlFor={nameId} className="mt-4 mb-0">
          <Input
            id={nameId}
            value={fileName}
            placeholder={offeredName || '데이터모델'}
            onChange={(event) => setTypedName(event.target.value)}
            onEnter={confirm}
          />
          <p className="mt-1 text-xs text-quiet">
            {defaultFileName
              ? '파일명을 수정하면 다른 이름으로 저장됩니다.'
              : '입력하지 않으면 기본 파일명이 사용됩니다.'}
          </p>
        </FormItem>
      )}
      {isExcel && (
        <fieldset className="mt-4">
          <legend className="mb-1.5 font-bold">내보내기 형식</legend>
          <Radio.Group value={exportFormat} onChange={setExportFormat}>
            {LAYOUTS.map(([format, name, sheets]) => (
              <Radio key={format} value={format}>
                {name}
                <span className="ms-1.5 text-xs text-quiet">{sheets}</span>
              </Radio>
            ))}
          </Radio.Group>
        </fieldset>
      )}
      <div className="mt-4 min-h-[min(400px,45vh)]">
        <Checkbox
          checked={models.length > 0 && selected.length === models.length}
          indeterminate={selected.length > 0}
          disabled={models.length === 0}
          onChange={(isChosen) => setSelected(isChosen ? models.map((entry) => entry.key) : [])}
        >
          전체 선택 ({models.length}개)
        </Checkbox>
        <div
          ref={openAtChosen}
          className="mt-2 max-h-[min(350px,40vh)] overflow-y-auto rounded-md border border-gray-200 dark:border-gray-600"
        >
          {models.length === 0 && <Blank lines={['선택 가능한 모델이 없습니다.']} />}
          {groupByProject(models).map((group) => (
            <ProjectGroupRows
              key={group.name}
              group={group}
              isExpanded={!collapsed.includes(group.name)}
              selected={selected}
              onToggle={() => toggleGroup(group)}
              onChoose={choose}
            />
          ))}
        </div>
      </div>
      <div className="dialog-buttons">
        <Button onClick={onClose}>취소</Button>
        <Button isDefault variant="solid" disabled={selected.length === 0} onClick={confirm}>
          확인 ({selected.length}개 {isExport ? '내보내기' : '불러오기'})
        </Button>
      </div>
    </Dialog>
  );
}
