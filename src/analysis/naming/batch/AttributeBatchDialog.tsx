/*
 * Joins the two steps of the batch correction into one workflow and opens it as a dialog. The
 * first step turns an uploaded file and its mapping into a plan, held in `batchPlans` under the
 * key of the model; the second applies that plan and counts what came of it. The steps are tied by
 * `planId`: it is kept with the setup, and the screen of the second step shows a plan only when
 * its id is the same. So a comparison has to come before an application.
 */
import { FileDown } from 'lucide-react';
import { defineWorkflow, type StepJob } from '@/analysis/workflow/defineWorkflow';
import { WorkflowDialog, type WorkflowWindowProps } from '@/analysis/workflow/WorkflowDialog';
import { listModels } from '@/core/state/store';
import { UserError } from '@/core/support/UserError';
import { randomId } from '@/model/records/ids';
import { labelModels } from '@/model/records/labelModels';
import { identityOf } from '@/model/records/model';
import { summarizeFailures } from './applyAttributeChanges';
import { batchRowsOf } from './batchColumns';
import { applyPlan, batchPlans, changedRowsOf, makePlan, standingResult } from './batchPlans';
import { type AttributeBatch, canCompare } from './records';
import { StepApplyChanges } from './StepApplyChanges';
import { StepTargetSetup } from './StepTargetSetup';

async function compare({
  targetModels,
  results: { step1 },
  modelKey,
  say,
  breathe,
}: StepJob<AttributeBatch>) {
  // The screen disables its button on similar grounds, but the job checks again with the models it
  // is given. One model with attributes is enough.
  if (!step1 || !canCompare(step1) || targetModels.every((model) => batchRowsOf(model).length === 0)) {
    throw new UserError('실행 조건 불만족');
  }
  const { file, keyFields, fieldMappings } = step1;
  const id = randomId(10);
  // Built field by field, so that the `completed: false` which the screen sets on an edited setup
  // isn't carried along. `targets` records the compared models, to notice later that the scope has
  // changed.
  const setup = { file, keyFields, fieldMappings, planId: id, targets: targetModels.map(identityOf) };
  const { rows } = await makePlan(modelKey, id, targetModels, setup, breathe);
  const count = (type: string) => rows.filter(({ changeType }) => changeType === type).length;
  say(`비교 완료: 변경 ${count('modify')}건, 오류 ${count('error')}건`);
  return setup;
}

function apply({ modelKey, say }: StepJob<AttributeBatch>) {
  const plan = batchPlans.get()[modelKey];
  // A plan whose result still stands isn't applied twice. After an undo it no longer stands, and
  // the same plan may run again.
  if (!plan || standingResult(plan, listModels()))
    throw new UserError('반영할 변경이 없습니다. 1단계에서 비교를 실행해주세요.');
  const { success, failures, followers, newKeys, formerKeys } = applyPlan(modelKey, plan);
  // These parts are either a text or false, and the message leaves out the false ones. With one
  // success and one key that followed it reads "적용 완료: 성공 1건, 함께 바뀐 외래키 타입 1건".
  const failed = failures.length > 0 && summarizeFailures(failures);
  // Failures make the step fail only when nothing succeeded; otherwise they are told beside the
  // successes.
  if (failed && success === 0) throw new UserError(`적용 오류: ${failed}`);
  const followed = followers > 0 && `함께 바뀐 외래키 타입 ${followers}건`;
  const added = newKeys > 0 && `새 외래키 ${newKeys}개`;
  const left = formerKeys > 0 && `일반 속성으로 남은 외래키 ${formerKeys}개`;
  say(`적용 완료: ${[`성공 ${success}건`, failed, followed, added, left].filter(Boolean).join(', ')}`);
  const skipped = plan.rows.filter(({ changeType }) => changeType === 'skipped').length;
  // `changed` is handed to `makePlan` when the plan has to be made again after a restart. A plan
  // that already has it passes it on as it is.
  return { success, failed: failures.length, skipped, changed: plan.changed ?? changedRowsOf(plan) };
}

/** Corrects many attributes at once: they leave as a file, and come back with corrections. */
const attributeBatch = defineWorkflow<AttributeBatch>({
  records: 'attributeBatchWorkflow',
  eventPrefix: 'ATTRIBUTE_BATCH_WORKFLOW',
  title: '속성 일괄 작업',
  icon: FileDown,
  keptFor: 'project',
  hasScope: true,
  fixedModels: ({ step1 }, openModels) => {
    // Before the first comparison there are no targets, so no model matches and the result is
    // undefined.
    const fixed = openModels.filter((model) => step1?.targets?.includes(identityOf(model)));
    // Labels are made from all open models, not just the fixed ones, so that models of the same
    // name can be told apart.
    const labels = labelModels(openModels);
    return fixed.length > 0 ? fixed.map(({ key }) => labels.get(key) ?? '') : undefined;
  },
  runUntilStep: 0,
  runTimeoutMs: 180_000,
  writesModels: true,
  width: 1200,
  height: 800,
  steps: {
    step1: { label: '1. 작업 대상', screen: StepTargetSetup, run: compare, busyText: '비교 중...' },
    step2: { label: '2. 반영 작업', screen: StepApplyChanges, run: apply, busyText: '반영 중...' },
  },
});

export default function AttributeBatchDialog(props: WorkflowWindowProps) {
  return <WorkflowDialog workflow={attributeBatch} {...props} />;
}
