import { beforeEach, expect, test } from 'vitest';
import { fetchApiList } from '@/account/client/apiRegistry';
import { saveModelToCloudApi } from '@/account/client/cloudModels';
import { signInWithId } from '@/account/session/signIn';
import { isUndoRedoInProgress, redo, undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { loadApiList } from '@/core/state/loadApiList';
import { activeModel, listModels, store } from '@/core/state/store';
import { editModel } from '@/editing/editModel';
import { closeModels } from '@/editing/models';
import type { DiagramNode } from '@/model/records/nodes';
import { standInBackend } from '../../../test/backend/answerFetch';
import type { StandInBackend } from '../../../test/backend/StandInBackend.mjs';
import { buildModel } from '../../../test/buildModel';
import { randomNumbers } from '../../../test/randomEdits';
import { shownWindows } from '../commands/openWindow';
import { openCloudModels } from './openCloudModels';
import { saveActiveToServer } from './saveToServer';

const STEPS = 40;
const SAVE = '/mdlrmdl/save';

let backend: StandInBackend;
let id: string;

beforeEach(async () => {
  backend = standInBackend();
  await signInWithId('user1', 'user1');
  await store.dispatch(loadApiList(fetchApiList));
  store.dispatch(commonActions.resetState());
  await store.dispatch(loadApiList(fetchApiList));
  id = (await saveModelToCloudApi(buildModel({ 고객: [] }), 'user1')).mdlrmdlId ?? '';
});

/**
 * Parsed anew at each call, so a check sees what is stored now and not an earlier copy.
 */
const onServer = () => JSON.parse(backend.models.get(id)?.dgrmCn ?? '');
const namesOf = ({ nodes }: { nodes: DiagramNode[] }) => nodes.map((node) => node.id);
const withEntity = ({ nodes }: { nodes: DiagramNode[] }, name: string) => ({
  nodes: [...nodes, ...buildModel({ [name]: [] }).nodes],
});

/** Answers as a user who lets newer versions come, but never overwrites one. */
const answerQuestions = () =>
  shownWindows.subscribe(() => {
    // Only an open window that takes an answer is of interest. The answer waits for a microtask,
    // so that it doesn't change the windows while their subscribers are still being told.
    const open = shownWindows.get().find(({ isOpen, given }) => isOpen && 'onAnswer' in given);
    if (!open) return;
    const { onAnswer, title } = open.given as { onAnswer: (isWanted: boolean) => void; title: string };
    queueMicrotask(() => onAnswer(title === '모델 대체 확인'));
  });

test.each(Array.from({ length: 25 }, (_, i) => i + 1))(
  'nothing that another computer saved is lost in walk %i of opening, saving, closing and undoing',
  async (seed) => {
    const random = randomNumbers(seed * 7919);
    const stopAnswering = answerQuestions();
    const elsewhere: string[] = [];
    const own: string[] = [];
    const done: string[] = [];
    let underWay: Promise<unknown>[] = [];
    const isOpen = () => activeModel().mdlrmdlId === id;
    // Makes a step out of a kind of trouble. The trouble is set just before the save it is meant
    // for, and neither happens while another model or none is active.
    const save = (trouble: Parameters<StandInBackend['disturb']>[1]) => () => {
      if (!isOpen()) return;
      backend.disturb(SAVE, trouble);
      underWay.push(saveActiveToServer());
    };
    const steps: Record<string, () => unknown> = {
      // What push returns is a number, so awaiting this step doesn't wait for the opening. The
      // step below does wait for it.
      open: () => underWay.push(openCloudModels([id])),
      'open and wait': () => openCloudModels([id]),
      close: () => closeModels(listModels().map(({ key }) => key)),
      edit() {
        if (!isOpen()) return;
        // The list only serves to number the names. No expectation reads it, as an own edit may be
        // undone or never saved.
        own.push(`여기 ${own.length}`);
        editModel((model) => withEntity(model, own.at(-1) ?? ''));
      },
      undo() {
        isUndoRedoInProgress.current = false;
        undo();
      },
      redo() {
        isUndoRedoInProgress.current = false;
        redo();
      },
      save: save({}),
      'save slowly': save({ delayMs: 20 }),
      'save in vain': save({ isCut: true }),
      'save without an answer': save({ isLost: true }),
      async 'save elsewhere'() {
        // The server takes whatever comes last: nobody can help two who save at the same moment.
        await Promise.all(underWay);
        const name = `저기 ${elsewhere.length}`;
        const stored = backend.models.get(id);
        const content = { ...onServer(), ...withEntity(onServer(), name) };
        // The version is counted up as text, "3" becoming "4", together with the new content, as a
        // save from another computer would leave it.
        const dgrmVerNo = String(Number(stored?.dgrmVerNo) + 1);
        Object.assign(stored ?? {}, { dgrmCn: JSON.stringify(content), dgrmVerNo, mdlrmdlAddCn: '{}' });
        elsewhere.push(name);
      },
      async wait() {
        await Promise.all(underWay);
        underWay = [];
      },
    };
    const names = Object.keys(steps);
    for (let i = 0; i < STEPS; i++) {
      // There are 12 steps, so a random value of 0.5 gives index 6, which is 'save'.
      const name = names[Math.floor(random() * names.length)];
      // Noted before the step runs, so that the message of a failed check ends with the step that
      // caused it.
      done.push(name);
      await steps[name]();
      expect(namesOf(onServer()), done.join(', ')).toEqual(expect.arrayContaining(elsewhere));
    }
    // Saves still under way could change the stored content after the last check, and may still
    // ask something, so answering stops only after them.
    await Promise.all(underWay);
    stopAnswering();
    expect(namesOf(onServer()), done.join(', ')).toEqual(expect.arrayContaining(['고객', ...elsewhere]));
    // Saves that were cut off or got no answer must not have led to a second model.
    expect(backend.models.size).toBe(1);
  },
);
