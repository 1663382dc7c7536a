import { activeModel } from '@/core/state/store';
import { isPhysicalWork } from '@/editing/editModel';
import type { Question } from '@/editing/questions';
import { physicalNameIn } from '@/model/attributes/nameColumns';
import type { AttrItem } from '@/model/records/attributes';
import { attributesOf, findLine, findNode } from '@/model/records/lookups';
import { nameInView, textOf } from '@/model/records/names';
import { findByName } from '@/model/relationships/carriedKeys';
import type { PropagationTreeNode } from '@/model/relationships/identifierRecords';
import type { AttributeConflict } from '@/model/relationships/keyChange';
import type { EdgeDeleteInfo } from '@/model/relationships/removeRelationship';

/** Questions as the view shows them: the physical one hides logical names. */
type About<Kind> = Extract<Question, { kind: Kind }>;

const tableName = (id: string | undefined, name: string): string =>
  nameInView(true, name, textOf(findNode(activeModel().nodes, id ?? '')?.data.physicalName));

/** As it is called in the first of some entities that has it. */
function columnName(name: string, ...entities: AttrItem[][]): string {
  const items = entities.find((each) => findByName(each, name)) ?? [];
  const item = findByName(items, name);
  return nameInView(true, name, item && physicalNameIn(items, item));
}

export function conflictsInView({ lineId, conflicts }: About<'conflict'>): AttributeConflict[] {
  if (!isPhysicalWork()) return conflicts;
  const line = findLine(activeModel().edges, lineId);
  const asColumn = (item: AttrItem): AttrItem => ({
    ...item,
    text: nameInView(true, item.text, item.physicalName),
  });
  return conflicts.map((conflict) => ({
    ...conflict,
    sourceEntityName: tableName(line?.source, conflict.sourceEntityName),
    targetEntityName: tableName(line?.target, conflict.targetEntityName),
    attributeName: asColumn(conflict.sourceItem).text,
    sourceItem: asColumn(conflict.sourceItem),
    existingItem: asColumn(conflict.existingItem),
    isTextMatch: conflict.isPhysicalMatch,
    conflictPhysicalName: '',
  }));
}

export function demotionInView(question: About<'demotion'>): About<'demotion'> {
  if (!isPhysicalWork()) return question;
  const model = activeModel();
  return {
    ...question,
    sourceEntityName: tableName(question.entityId, question.sourceEntityName),
    sourceAttrName: columnName(question.sourceAttrName, attributesOf(model, question.entityId)),
    affectedEntities: question.affectedEntities.map((affected) => {
      const child = findLine(model.edges, affected.edgeId)?.target ?? '';
      const attrName = columnName(affected.attrName, attributesOf(model, child));
      return { ...affected, entityName: tableName(child, affected.entityName), attrName };
    }),
  };
}

export function propagationInView(question: About<'propagation'>): About<'propagation'> {
  // Only logical names pass on when they change.
  if (!isPhysicalWork() || question.mode === 'rename') return question;
  const { entityId, decision, changes } = question;
  // What was deleted stands only in the model before that, and keys to come are called as in the parent.
  const own = [activeModel(), decision.before].map((model) => attributesOf(model, entityId));
  const inView = (node: PropagationTreeNode): PropagationTreeNode => ({
    ...node,
    entityName: tableName(node.entityId, node.entityName),
    attrName: columnName(node.attrName, attributesOf(activeModel(), node.entityId), ...own),
    children: node.children.map(inView),
  });
  return {
    ...question,
    sourceEntityName: tableName(entityId, question.sourceEntityName),
    changes: changes.map((change) => ({
      ...change,
      oldName: columnName(change.oldName, ...own),
      newName: columnName(change.newName, ...own),
      tree: change.tree.map(inView),
    })),
  };
}

export function deletionInView(info: EdgeDeleteInfo): EdgeDeleteInfo {
  if (!isPhysicalWork()) return info;
  const affectedAttributes = info.affectedAttributes.map((each) => ({
    ...each,
    text: columnName(each.text, attributesOf(activeModel(), each.entityId)),
    entityName: each.entityName && tableName(each.entityId, each.entityName),
  }));
  return { ...info, affectedAttributes };
}
