import { tellUser } from '@/core/bus/tellUser';
import { focusEntity } from '@/core/state/focusEntity';
import { activeModel } from '@/core/state/store';
import { giveWay } from '@/core/support/breathe';
import { bringIntoView } from '@/diagram/view/wantedPlace';
import { editModel } from '@/editing/editModel';
import { openModels, showModel } from '@/editing/models';
import { type AddedTables, addTables } from '@/exchange/ddl/addTables';
import { type BuildOptions, buildModelFromDDL } from '@/exchange/ddl/buildModelFromDDL';
import type { ParsedDDL } from '@/exchange/ddl/parseDDL';

export interface DDLImportRequest extends Omit<BuildOptions, 'top'> {
  modelName: string;
  parsed: ParsedDDL;
  /** The key of the open model that gets the tables; without one they become a model of their own. */
  target: string | undefined;
  sourceFileName?: string;
}

/** Opens the tables of a script as a new model, or adds them to an open one in one step. */
export async function importDDL({
  parsed,
  target,
  sourceFileName,
  ...options
}: DDLImportRequest): Promise<void> {
  if (target === undefined) {
    const model = buildModelFromDDL(parsed, options);
    // With thousands of tables, making the model takes a moment, and so does opening it.
    await giveWay();
    openModels([model], { openMethod: 'DDL가져오기', sourceFileName, isInNoFile: !sourceFileName });
    return;
  }
  showModel(target);
  if (activeModel().key !== target) {
    tellUser('엔터티를 추가할 모델이 닫혀 있어 가져오지 않았습니다.', 'warning');
    return;
  }
  let added: AddedTables | undefined;
  editModel((model) => {
    added = addTables(model, parsed, options);
    return added.patch;
  });
  if (!added) return;
  tellUser(messageOf(added));
  const first = added.addedCount > 0 && activeModel().nodes.at(-added.addedCount);
  if (!first) return;
  focusEntity(first.id);
  bringIntoView(first.id);
}

function messageOf({ addedCount, skippedCount }: AddedTables): string {
  if (addedCount === 0) return '추가할 새 엔터티가 없습니다. (모든 테이블이 이미 존재)';
  const skipped = skippedCount > 0 ? ` (중복 ${skippedCount}개 스킵)` : '';
  return `${addedCount}개 엔터티가 현재 모델에 추가되었습니다.${skipped}`;
}
