/*
 * Checks from the console whether a FLOW-SAVE request is answered within a second. The test emits
 * the event with a resolve callback, and either that callback or a timer prints the report, along
 * with figures of the active model.
 */
import { EventBus } from '@/core/bus/EventBus';
import { activeModel } from '@/core/state/store';

const TIMEOUT_MS = 1000;

function testFlowSave(): string {
  const hasListener = EventBus.getInstance().has('FLOW-SAVE');
  // Read before the event is emitted, so the counts show the model as it was before the canvas
  // wrote into it.
  const { key, modelName, attrs, nodes } = activeModel();
  const start = performance.now();
  const report = (hasFired: boolean) => {
    console.group('🔍 __testFlowSave 결과');
    console.log('listener 등록됨:', hasListener);
    console.log('현재 모델 key:', key || null);
    console.log('현재 모델 이름:', modelName || null);
    console.log('attrs 개수:', attrs?.length ?? 0);
    console.log('nodes 개수:', nodes?.length ?? 0);
    console.log(hasFired ? '✅ resolve 발화: 성공' : '❌ resolve 발화: 실패 (1초 타임아웃)');
    console.log('소요 시간:', Math.round(performance.now() - start), 'ms');
    if (!hasFired) {
      const reason = hasListener ? 'listener는 있으나 onSave 콜백 발화 안 됨' : 'FLOW-SAVE listener 미등록';
      console.warn('진단:', reason);
    }
    console.groupEnd();
  };
  // The timer has to exist before the event goes out, as a listener may resolve during emit.
  const timer = setTimeout(() => report(false), TIMEOUT_MS);
  EventBus.emit('FLOW-SAVE', {
    // The canvas also resolves after catching an error of its own, so success means that it
    // answered, not that writing worked.
    resolve: () => {
      clearTimeout(timer);
      report(true);
    },
  });
  return '진단 실행 중... (1초 후 결과 출력)';
}

/** Lets a developer see from the console whether the canvas answers a request to write itself into the store. */
export function installSaveDiagnosis(): void {
  Object.assign(window, { EventBus, __testFlowSave: testFlowSave });
}
