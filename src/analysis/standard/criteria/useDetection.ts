/*
 * Runs the naming detection for a screen and keeps its outcome as a status with a message.
 * `detect` asks through detectNaming, hands the finding to `onDetect`, and only then words the
 * result, because the answer of `onDetect` decides between judge and KEPT. Failures end up in the
 * same state, except when the run was aborted.
 */
import { useEffect, useRef, useState } from 'react';
import type { LLMUsageInfo } from '@/analysis/asking/usage';
import { tellUser } from '@/core/bus/tellUser';
import type { LlmSettings } from '@/core/state/daExtensionSlice';
import { tellAbout } from '@/core/state/tellAbout';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { countEntities } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import type { DetectedNaming } from './deriveNamingCriteria';
import { detectNaming } from './detectNaming';

export interface Detection {
  status: 'running' | 'success' | 'partial' | 'failed';
  message: string;
  detected?: DetectedNaming;
  usageInfo?: LLMUsageInfo;
}

const CONFIDENCES: Partial<Record<string, string>> = {
  high: ' (높은 신뢰도)',
  low: ' (낮은 신뢰도 - 확인 권장)',
};

/**
 * The order matters: a missing physical notation outweighs a missing logical one. Even then
 * `detected` holds separators, read from the names instead of the reply.
 */
function judge({ isPhysicalOpen, isLogicalOpen, confidence }: DetectedNaming): Detection {
  if (isPhysicalOpen) {
    return {
      status: 'failed',
      message: 'LLM 응답에서 물리명 구분자를 감지하지 못했습니다. 수동으로 설정해주세요.',
    };
  }
  if (isLogicalOpen) {
    return { status: 'partial', message: '논리명 활성화 감지됨. 논리명 구분자를 확인해주세요.' };
  }
  // "medium" and unknown words get no note.
  const note = CONFIDENCES[confidence] ?? '';
  return { status: 'success', message: `LLM 자동감지 완료${note} - 설정이 자동으로 적용되었습니다.` };
}

const KEPT: Detection = {
  status: 'partial',
  message: 'LLM 자동감지 완료 - 그동안 직접 바꾼 설정은 그대로 두었습니다.',
};

/**
 * Lets the language model say how the names of a model are written. It is called off when the screen goes. `onDetect`
 * takes what was found, and answers false when the user has set some of it himself meanwhile.
 */
export function useDetection(
  model: ModelRecord,
  llm: LlmSettings,
  onDetect: (found: DetectedNaming) => boolean,
) {
  const [detection, setDetection] = useState<Detection>();
  // A ref, so that the cleanup, set up once, finds the controller of the latest run.
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);

  const detect = async (prompt?: string): Promise<{ isDone: boolean }> => {
    if (detection?.status === 'running') return { isDone: false };
    if (countEntities(model.nodes) === 0) {
      tellUser('분석할 모델 데이터가 없습니다.', 'warning');
      return { isDone: false };
    }
    const controller = new AbortController();
    running.current = controller;
    setDetection({ status: 'running', message: 'LLM이 명명규칙을 분석 중입니다...' });
    try {
      const { model: modelType, skipCache } = llm;
      const asking = { model: modelType, skipCache, signal: controller.signal };
      const { detected, usageInfo } = await detectNaming(model, asking, prompt);
      // `onDetect` is called even if judge will say "failed", so the caller receives the
      // separators read from the names as well.
      const judged = onDetect(detected) ? judge(detected) : KEPT;
      setDetection({ ...judged, detected, usageInfo });
      tellUser(judged.message, judged.status === 'success' ? undefined : 'warning');
      // Done means that an answer was processed, whatever its status; a "failed" from judge also
      // counts.
      return { isDone: true };
    } catch (error) {
      // The screen is gone by now, so no state is set, and the message goes out through tellAbout
      // with the model.
      if (controller.signal.aborted) {
        tellAbout(model, '분석 기준 화면을 벗어나 명명규칙 자동감지를 중지했습니다.', 'warning');
        return { isDone: false };
      }
      logError('[LLM 자동감지] 오류:', error);
      const message = `LLM 자동감지 실패: ${messageFor(error, '언어 모델에 연결할 수 없습니다.')}`;
      setDetection({ status: 'failed', message });
      tellUser(message, 'warning');
      return { isDone: false };
    }
  };
  return { detection, detect };
}
