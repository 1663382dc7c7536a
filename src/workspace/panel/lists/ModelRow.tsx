/*
 * Draws the row of one open model and turns presses on it into calls on the shared store and the
 * editing functions. The row holds only whether it is being renamed; what it shows comes from the
 * model it is given, and closing and history are left to the list through callbacks. Functions
 * that work on the model on show, such as focusing it or opening its settings, need showModel to
 * run first.
 */
import {
  CloudUpload,
  Copy,
  FileCode2,
  FileJson,
  FilePlus2,
  History,
  type LucideIcon,
  Save,
  Server,
  Settings,
  Sheet,
  Users,
  X,
} from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { focusModel } from '@/core/state/focusModel';
import { openSettings } from '@/core/state/settingsSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';
import { renameModel, showModel } from '@/editing/models';
import type { ModelRecord } from '@/model/records/model';
import { classNames } from '@/ui/kit';
import { ModelLabel } from '@/workspace/models/ModelLabel';
import { saveModel } from '@/workspace/models/saveModel';
import { NameField } from '@/workspace/panel/NameField';
import { onceNamed } from '@/workspace/panel/onceNamed';
import { PanelButton } from '@/workspace/panel/PanelButton';

/**
 * Read once when the module loads. It decides whether a row saves to a file or to the cloud.
 */
const { isStandalone } = getEditionConfig();

/**
 * Keyed by the openMethod of a model. A method that has no entry here gets its icon from the
 * fallback in ModelRow.
 */
const ICONS: Record<string, LucideIcon> = {
  신규: FilePlus2,
  파일열기: FileJson,
  엑셀가져오기: Sheet,
  복제열기: Copy,
  공유그룹열기: Users,
  DDL가져오기: FileCode2,
};

interface Props {
  model: ModelRecord;
  /** Its name, and what tells it apart from others of that name. */
  label: string;
  isActive: boolean;
  /**
   * Given no model: the list binds each callback to the model of the row.
   */
  onShowHistory: () => void;
  onClose: () => void;
}

/** One open model: a click shows it, a double click renames it. */
export function ModelRow({ model, label, isActive, onShowHistory, onClose }: Props) {
  const dispatch = useAppDispatch();
  const [isRenaming, setIsRenaming] = useState(false);
  const isDetailVisible = useAppSelector((state) => state.base.common.isDetailVisible);
  const row = useRef<HTMLDivElement>(null);
  // Open details leave the list little room.
  // biome-ignore lint/correctness/useExhaustiveDependencies: with the details the list gets another height
  useEffect(() => {
    // With 'nearest' a row that is already in sight does not move the list. While the name field
    // replaces the row the ref is null and nothing scrolls.
    if (isActive) row.current?.scrollIntoView({ block: 'nearest' });
  }, [isActive, isDetailVisible]);
  // A method without an entry is judged by mdlrmdlId: Server if the model has one, FileJson if
  // not.
  const Icon = ICONS[model.openMethod] ?? (model.mdlrmdlId ? Server : FileJson);

  const rename = (modelName: string) => {
    setIsRenaming(false);
    // Confirming the name as it was only closes the field; renameModel is not called.
    if (modelName !== model.modelName) renameModel(model.key, modelName);
  };

  // This return has to stay below the hooks, which React needs in the same order on every render.
  if (isRenaming) {
    return <NameField name={model.modelName} onName={rename} onCancel={() => setIsRenaming(false)} />;
  }
  return (
    <div ref={row} className={classNames('panel-row', isActive && 'panel-row-active')}>
      <button
        type="button"
        className="panel-row-name"
        aria-current={isActive || undefined}
        onMouseDown={onceNamed(() => showModel(model.key))}
        onClick={() => {
          // The usual switch. The mouse-down handler calls showModel only after a question, and a
          // click made by keyboard has no mouse down at all. focusModel takes no key, so the
          // switch comes first.
          showModel(model.key);
          focusModel();
        }}
        onDoubleClick={() => setIsRenaming(true)}
      >
        <Icon size={15} className="shrink-0 opacity-70" aria-hidden />
        <span className="flex min-w-0">
          <ModelLabel modelName={model.modelName} label={label} />
          <span className="shrink-0 whitespace-pre"> ({model.nodes?.length ?? 0})</span>
        </span>
        {model.changed && (
          <span className="changed-dot" role="img" aria-label="변경됨" title="변경됨 - 저장 필요" />
        )}
      </button>
      <span className="panel-row-buttons">
        <PanelButton icon={History} label="이력" onClick={onShowHistory} />
        <PanelButton
          icon={Settings}
          label="모델 설정"
          onClick={() => {
            // The settings are those of the model on show.
            showModel(model.key);
            dispatch(openSettings({ menu: 'saveOption' }));
          }}
        />
        {isStandalone ? (
          <PanelButton icon={Save} label="파일로 저장" onClick={() => void saveModel(model.key)} />
        ) : (
          <PanelButton
            icon={CloudUpload}
            label="클라우드 저장"
            onClick={() => {
              // The server also gets a picture, which can only be taken of the model on show.
              showModel(model.key);
              void saveModel(model.key);
            }}
          />
        )}
        <PanelButton icon={X} label="모델 닫기" className="hover:text-red-500" onClick={onClose} />
      </span>
    </div>
  );
}
