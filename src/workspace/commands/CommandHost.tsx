import { Suspense, useEffect, useSyncExternalStore } from 'react';
import { LiveModel } from '@/collab/live/LiveModel';
import { useEvent } from '@/core/bus/useEvent';
import { getEditionConfig } from '@/core/support/edition';
import { showMessage } from '@/diagram/canvas/showMessage';
import { createModel } from '@/editing/models';
import { CloudRequests } from '@/workspace/cloud/CloudRequests';
import { shownWindows } from './openWindow';
import { runCommand } from './runCommand';

/** Carries out every command, wherever it was chosen, and shows the windows that are open. */
export function CommandHost() {
  // The diagram may still be on its way when there is something to tell.
  useEvent('SHOW-MSG', showMessage);
  useEvent('toolBarSelect', (code) => void runCommand(code));
  useEvent('MODEL-NEW', (names, reply) => {
    const answer = createModel(names);
    reply?.(answer.isDone ? answer.model : null);
  });

  const windows = useSyncExternalStore(shownWindows.subscribe, shownWindows.get);
  // Whoever signs in next finds none of these windows open.
  useEffect(() => shownWindows.forget, []);

  return (
    <>
      {!getEditionConfig().isStandalone && (
        <>
          <CloudRequests />
          <LiveModel />
        </>
      )}
      {windows.map(({ window: Window, given, isOpen, calls, round }, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: windows are only ever added, at the end
        <Suspense key={`${position} ${round}`}>
          <Window {...given} isOpen={isOpen} calls={calls} onClose={() => shownWindows.close(Window)} />
        </Suspense>
      ))}
    </>
  );
}
