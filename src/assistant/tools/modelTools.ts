/*
 * Lets the chat create a model through the editing functions and list the models there are.
 */
import { listModels } from '@/core/state/store';
import { createModel } from '@/editing/models';
import { textOf } from '@/model/records/names';
import { entitiesOf } from './queries';
import { type ToolTable, tell } from './tool';

/**
 * An empty `changes` list still makes `canChange` true; only `false` marks a tool that just reads.
 */
export const modelTools: ToolTable = {
  create_model: {
    changes: [],
    needs: ['modelName'],
    run(input) {
      const modelName = textOf(input.modelName);
      const answer = createModel({ modelName, modelDescription: textOf(input.modelDescription) });
      return tell(answer, `"${modelName}" 모델이 생성되었습니다.`, `"${modelName}" 모델 생성에 실패했습니다`);
    },
  },

  list_models: {
    changes: false,
    // `shown` is the active model handed over by `executeTool`; its key tells which entry gets
    // `isActive`.
    run(_input, shown) {
      const models = listModels().map((model) => ({
        modelName: model.modelName,
        projectName: model.projectNm,
        entityCount: entitiesOf(model).length,
        isActive: model.key === shown.key,
      }));
      return { success: true, message: '모델 목록을 조회했습니다.', data: { models } };
    },
  },
};
