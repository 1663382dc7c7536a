/*
 * Gathers the places that terms can come from, picks one as long as the user has not, and turns
 * the chosen one into a flat list of terms. `termSourcesOf` builds the bundle that the choosing
 * and collecting functions share. Whatever the source, the terms pass through `withoutDoubles`, so
 * counting and collecting follow the same rule for what is one term. The only state kept between
 * calls is the cache of counts.
 */
import { dictionaryIn, findDictionary } from '@/analysis/candidates/findDictionary';
import type { TermCandidateEntry } from '@/analysis/candidates/term/records';
import { projectModelsOf, tickedModels } from '@/analysis/workflow/scope';
import type { WorkflowMap } from '@/core/state/daExtensionSlice';
import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import { groupBy } from '@/model/records/groupBy';
import { identityOf, type ModelRecord } from '@/model/records/model';
import type { TargetChoice, TargetTerm } from './records';

/** Everything that terms can be taken from. */
export interface TermSources {
  standardTerms: { termNm: string; termAbbrNm: string }[];
  termDictionary: Pick<TermCandidateEntry, 'logicalName' | 'physicalName' | 'usageLocations'>[];
  /** Whether the dictionary was built from this model, and not from another one. */
  isOwnDictionary: boolean;
  model: ModelRecord;
  projectModels: ModelRecord[];
}

export const termSourcesOf = (
  model: ModelRecord,
  standardTerms: TermSources['standardTerms'],
  termRecords: WorkflowMap,
  openModels: Record<string, ModelRecord>,
): TermSources => ({
  standardTerms,
  termDictionary: findDictionary(termRecords, 'step5', identityOf(model)),
  isOwnDictionary: dictionaryIn(termRecords[identityOf(model)], 'step5').length > 0,
  model,
  projectModels: projectModelsOf({ projectNm: model.projectNm || 'default' }, Object.values(openModels)),
});

/**
 * Keyed by the identity of `attrs`, so a count lasts as long as that object does. Attributes
 * changed in place would keep their old count.
 */
const counts = new WeakMap<ModelRecord['attrs'], number>();

/** How many different terms the attributes of a model make. */
export function countTerms(model: ModelRecord): number {
  const known = counts.get(model.attrs);
  // `??` also keeps a cached 0. The source can stay empty because it has no part in telling terms
  // apart.
  const count = known ?? withoutDoubles(attributeTerms(model, '')).length;
  counts.set(model.attrs, count);
  return count;
}

/** What is surveyed as long as the user has not chosen anything. */
export function usualChoice({
  standardTerms,
  isOwnDictionary,
  model,
  projectModels,
}: TermSources): TargetChoice {
  const choice = { selectedModels: projectModels.map(identityOf), leftOut: [] };
  if (standardTerms.length > 0) return { source: 'dictionary', ...choice };
  if (isOwnDictionary) return { source: 'termDictionary', ...choice };
  // Without models in the project the choice stays with the model even if it has no terms:
  // "project" would only end in the demand to choose models.
  const hasOwnTerms = projectModels.length === 0 || countTerms(model) > 0;
  return { source: hasOwnTerms ? 'model' : 'project', ...choice };
}

/** The models of the project that are to be surveyed. */
export const chosenModels = (
  { projectModels }: TermSources,
  { selectedModels: ticked, ...others }: TargetChoice,
): ModelRecord[] => tickedModels(projectModels, { ...others, ticked });

/** The terms to survey, each pair of names once. */
export function collectTerms(sources: TermSources, choice: TargetChoice): TargetTerm[] {
  switch (choice.source) {
    case 'dictionary':
      return withoutDoubles(
        sources.standardTerms.map(({ termNm, termAbbrNm }) => ({
          termName: termNm,
          termPhysical: termAbbrNm ?? '',
          source: '표준 용어 사전',
        })),
      );
    // The users are names of models here, but identities for a project; `TargetTerm` allows both.
    case 'termDictionary':
      return withoutDoubles(
        sources.termDictionary.map(({ logicalName, physicalName, usageLocations = [] }) => ({
          termName: logicalName,
          termPhysical: physicalName,
          source: '용어 후보 사전',
          users: [...new Set(usageLocations.map(({ modelName }) => modelName))],
        })),
      );
    case 'model':
      return withoutDoubles(attributeTerms(sources.model, '모델 속성'));
    case 'project':
      // Each term carries its own model, so that a pair found in two models becomes one term with
      // both as users. Its `source` still names the first model alone.
      return withoutDoubles(
        chosenModels(sources, choice).flatMap((model) =>
          attributeTerms(model, `프로젝트 속성 (${model.modelName || '모델'})`).map((term) => ({
            ...term,
            users: [identityOf(model)],
          })),
        ),
      );
  }
}

const attributeTerms = (model: ModelRecord, source: string): TargetTerm[] =>
  extractEntitiesWithAttributes(model).flatMap(({ attributes }) =>
    attributes.map(({ text, physicalName = '' }) => ({
      termName: text,
      termPhysical: physicalName,
      source,
    })),
  );

/**
 * Drops terms without a name and joins those with equal name and column: 고객번호 with CUST_NO twice
 * gives one term, while 고객번호 with CUST_NUM stays another. The first of equal terms lends its
 * fields, and the users of all are united.
 */
function withoutDoubles(terms: TargetTerm[]): TargetTerm[] {
  const named = terms.filter(({ termName }) => termName);
  const alike = groupBy(named, ({ termName, termPhysical }) => `${termName}|${termPhysical}`);
  // A term that stands alone is passed on as it is, so its `users` may be undefined; a joined one
  // has a list, though perhaps an empty one.
  return [...alike.values()].map((same) =>
    same.length === 1
      ? same[0]
      : { ...same[0], users: [...new Set(same.flatMap(({ users = [] }) => users))] },
  );
}
