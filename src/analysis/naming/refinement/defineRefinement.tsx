/*
 * Defines the four steps that lead from the names in a model to better ones: extraction, rules,
 * language model and review. Each step reads the stored results of those before it, and the given
 * kind supplies what differs between entities and attributes. Long loops go through mapGently,
 * which gets the job's breathe function. The last step stores the decisions and leaves the model
 * itself alone.
 */
import { followModels, layCorrections } from '@/analysis/results/corrections';
import { defineWorkflow } from '@/analysis/workflow/defineWorkflow';
import { store } from '@/core/state/store';
import { mapGently } from '@/core/support/breathe';
import { UserError } from '@/core/support/UserError';
import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import { decideNames } from './decideNames';
import { LlmRefinement } from './LlmRefinement';
import { NameExtraction } from './NameExtraction';
import type { NameKind } from './nameKinds';
import { acceptNamesByHand, othersIn } from './proposeNames';
import { RefinementReview } from './RefinementReview';
import { RuleRefinement } from './RuleRefinement';
import type { Refinement } from './records';
import { refineNamesWithLlm } from './refineNamesWithLlm';

/** From the names of a model to better ones, which wait there to be applied. */
export const defineRefinement = (kind: NameKind) =>
  defineWorkflow<Refinement>({
    records: kind.records,
    eventPrefix: kind.eventPrefix,
    title: `${kind.noun}명 정제`,
    icon: kind.icon,
    keptFor: 'model',
    hasScope: true,
    height: 700,
    steps: {
      step1: {
        label: '1. 대상 추출',
        screen: () => <NameExtraction kind={kind} />,
        async run({ targetModels, isProjectScope, results, say, breathe }) {
          if (targetModels.length === 0) throw new UserError('정제할 모델이 없습니다.');
          const entities = targetModels.flatMap((model) =>
            extractEntitiesWithAttributes(model).map((found) => ({ model, found })),
          );
          const names = await mapGently(
            entities,
            ({ model, found }) => kind.listNames(model, found),
            breathe,
          );
          // Judgements come from the last run and from those set aside earlier, since the last run
          // may have looked at other models.
          const { rows: last = [], aside = [] } = results.step1 ?? {};
          const reviews = store.getState().base.daExtension[kind.records];
          const listed = acceptNamesByHand(names.flat(), reviews);
          // Only rows that carry a correction are worth keeping; the others are simply listed
          // anew.
          const judged = followModels(listed, [...aside, ...last]).filter(({ corrections }) => corrections);
          const found = layCorrections(listed, judged);
          // This is worked out again after the corrections are laid on, because they can change
          // isValid. A name that the user judged fit must not stay a target.
          const rows = await mapGently(found, (row) => ({ ...row, isTarget: !row.isValid }), breathe);
          const models = isProjectScope ? ` (${targetModels.length}개 모델)` : '';
          say(`${rows.length.toLocaleString()}개 ${kind.noun} 추출 완료${models}`);
          // Judgements on names outside this run are set aside for a later one. Dropping them
          // would lose the user's decisions as soon as he looks at another model.
          return { rows, isProjectScope, aside: othersIn(rows, judged) };
        },
      },
      step2: {
        label: '2. 규칙 정제',
        screen: () => <RuleRefinement kind={kind} />,
        async run({ results: { step1 }, modelKey, say, breathe }) {
          const { rows = [] } = step1 ?? {};
          const targets = rows.filter(({ isTarget }) => isTarget);
          // The rule gets all rows although only the targets are refined, since names that fit
          // already can tell how a column is called elsewhere.
          const names = await mapGently(targets, kind.ruleOf(modelKey, rows), breathe);
          say(`${names.length.toLocaleString()}개 ${kind.noun} 규칙 정제 완료`);
          return { names };
        },
      },
      step3: {
        label: '3. LLM 정제',
        screen: () => <LlmRefinement kind={kind} />,
        busyText: 'LLM 정제 중...',
        run: (job) => refineNamesWithLlm(kind, job),
      },
      step4: {
        label: '4. 결과 확인',
        screen: () => <RefinementReview kind={kind} />,
        // The review needs nothing but the extraction. The rules and the language model can both
        // be skipped.
        canRun: ({ step1 }) => !!step1,
        run: (job) => decideNames(kind, job),
      },
    },
  });
