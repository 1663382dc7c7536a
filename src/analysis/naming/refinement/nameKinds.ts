import { Boxes, FileType, type LucideIcon } from 'lucide-react';
import { dictionaryIn } from '@/analysis/candidates/findDictionary';
import { isExplained } from '@/analysis/candidates/word/buildWordDictionary';
import type { WordCandidateEntry } from '@/analysis/candidates/word/records';
import type { WorkflowPrefix } from '@/core/bus/events';
import type { DaExtensionState, RefineResultName, WorkflowName } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';
import type { EntityWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { type EntityBox, NEW_ENTITY_NAME } from '@/model/records/nodes';
import { hasOwnAttrName, hasOwnEntityName } from './applyRefinedNames';
import { ATTRIBUTE_NAME_RULES, ENTITY_NAME_RULES, type FitnessRules, validateName } from './fitness';
import type { NameRow, RuledName } from './records';
import { attributeRuleOf, type Dictionaries, refineEntityNameByRule } from './refineByRule';

/** What the refinement of entity names and that of attribute names don't have in common. */
export interface NameKind {
  noun: '엔터티' | '속성';
  icon: LucideIcon;
  records: WorkflowName;
  eventPrefix: WorkflowPrefix;
  /** Where the decided names are kept for whoever applies them. */
  result: RefineResultName;
  /** The names in one entity of a model. */
  listNames(model: ModelRecord, found: EntityWithAttributes): NameRow[];
  /** `modelKey`: whose dictionaries count. `rows`: all names there are. */
  ruleOf(modelKey: string, rows: NameRow[]): (row: NameRow) => RuledName;
  suffixes: string[];
  /** What the language model is to go by, from the names that fit already. */
  referenceRule: string;
  writeReferences(fitNames: NameRow[]): string;
  /** The user picks the names to keep one by one. */
  hasChoice: boolean;
}

const toJson = (value: unknown): string => JSON.stringify(value, null, 2);

interface Target {
  entity: EntityBox;
  /** Missing for the name of the entity itself. */
  attrId?: string;
  name: string;
  physicalName?: string;
}

function rowOf(
  model: ModelRecord,
  { entity, attrId, name, physicalName = '' }: Target,
  rules: FitnessRules,
  isOwn: boolean,
): NameRow {
  const fitness = validateName(name, rules);
  const isValid = fitness.isValid || isOwn;
  const modelKey = identityOf(model);
  const { entityName, physicalName: tableName } = entity.data;
  return {
    ...fitness,
    isValid,
    origin: JSON.stringify([modelKey, entity.id, attrId, name, physicalName]),
    modelKey,
    modelName: model.modelName,
    entityId: entity.id,
    attrId,
    // Tables that were only ever drawn in the physical view may all bear the name of a new box.
    entityName: (entityName === NEW_ENTITY_NAME && tableName) || entityName,
    tableName,
    name,
    physicalName,
    isTarget: !isValid,
  };
}

/** Pictures, memos and rows that still wait for a name have none that could be refined. */
const hasName = ({ name, physicalName }: NameRow): boolean => !!name.trim() || !!physicalName.trim();

export const ENTITY_NAMES: NameKind = {
  noun: '엔터티',
  icon: Boxes,
  records: 'entityRefineWorkflow',
  eventPrefix: 'ENTITY_REFINE_WORKFLOW',
  result: 'entityRefineResult',
  listNames(model, { entity }) {
    const { entityName: name, physicalName } = entity.data;
    const isOwn = hasOwnEntityName(entity.data);
    return [rowOf(model, { entity, name, physicalName }, ENTITY_NAME_RULES, isOwn)].filter(hasName);
  },
  ruleOf: () => refineEntityNameByRule,
  suffixes: ENTITY_NAME_RULES.suffixes,
  referenceRule: '유사 엔터티명과 일관성을 유지합니다.',
  writeReferences(fitNames) {
    const similar = fitNames
      .slice(0, 10)
      .map(({ name, physicalName }) => ({ entityName: name, physicalName }));
    return `참고할 유사 엔터티들:\n${toJson(similar)}`;
  },
  hasChoice: true,
};

/** What the surveys of words and terms have found in a model. */
export const dictionariesIn = (
  { wordCandidateWorkflow, termCandidateWorkflow }: DaExtensionState,
  modelKey: string,
): Dictionaries => ({
  words: dictionaryIn<WordCandidateEntry>(wordCandidateWorkflow[modelKey], 'step3').filter(isExplained),
  terms: dictionaryIn(termCandidateWorkflow[modelKey], 'step5'),
});

export const ATTRIBUTE_NAMES: NameKind = {
  noun: '속성',
  icon: FileType,
  records: 'attributeRefineWorkflow',
  eventPrefix: 'ATTRIBUTE_REFINE_WORKFLOW',
  result: 'attributeRefineResult',
  listNames: (model, { entity, attributes }) =>
    attributes
      .map((item) => {
        const { id: attrId, text: name, physicalName } = item;
        const target = { entity, attrId, name, physicalName };
        return rowOf(model, target, ATTRIBUTE_NAME_RULES, hasOwnAttrName(item));
      })
      .filter(hasName),
  ruleOf: (modelKey, rows) =>
    attributeRuleOf(dictionariesIn(store.getState().base.daExtension, modelKey), rows),
  suffixes: ATTRIBUTE_NAME_RULES.suffixes,
  referenceRule: '제공된 단어/용어 사전을 참고합니다.',
  writeReferences(fitNames) {
    const words = fitNames
      .slice(0, 20)
      .map(({ name, physicalName }) => ({ korean: name, english: physicalName }));
    return `참고할 단어 사전:\n${toJson(words)}\n\n참고할 용어 사전:\n${toJson([])}`;
  },
  hasChoice: false,
};
