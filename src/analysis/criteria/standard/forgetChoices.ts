import { type LlmSettings, type WorkflowName, workflowActions } from '@/core/state/daExtensionSlice';
import { changeKept } from '@/core/state/keptPlaces';
import { store } from '@/core/state/store';

/** What the criteria decide of how a survey asks the language model. */
const DECIDED: Partial<Record<WorkflowName, (keyof LlmSettings)[]>> = {
  namingRuleWorkflow: ['useLLM'],
  wordCandidateWorkflow: ['useLLM', 'skipCache'],
};

/** Lets the windows of the surveys begin with the model's criteria again, not with what was chosen there before. */
export const forgetChoices = (modelKey: string): Promise<void> =>
  changeKept(() => {
    const { daExtension } = store.getState().base;
    for (const [name, decided] of Object.entries(DECIDED)) {
      const workflow = name as WorkflowName;
      const chosen = Object.entries(daExtension[workflow][modelKey]?.llmSettings ?? {});
      const settings = chosen.filter(([field]) => !decided.includes(field as keyof LlmSettings));
      if (settings.length === chosen.length) continue;
      store.dispatch(
        workflowActions.setLlmSettings({ workflow, modelKey, settings: Object.fromEntries(settings) }),
      );
    }
    if (daExtension.termCandidateWorkflow[modelKey]?.scope) {
      store.dispatch(workflowActions.setScope({ workflow: 'termCandidateWorkflow', modelKey }));
    }
  }, ['namingRuleWorkflow', 'wordCandidateWorkflow', 'termCandidateWorkflow']);
