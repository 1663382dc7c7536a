import { lazy } from 'react';
import { tellUser } from '@/core/bus/tellUser';
import { wait } from '@/core/support/wait';

const LOOK_AGAIN_MS = 3000;

const isServerThere = (): Promise<boolean> =>
  fetch(document.baseURI, { method: 'HEAD', cache: 'no-store' }).then(
    () => true,
    () => false,
  );

/** A style sheet that could not be fetched is not asked for again by itself. */
function fetchStylesAgain(): void {
  for (const link of document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')) {
    if (!link.sheet) link.replaceWith(link.cloneNode());
  }
}

/** Without a network the loading waits for one: whoever works on meanwhile must not lose the page. */
async function loadPatiently<Module>(load: () => Promise<Module>): Promise<Module> {
  try {
    return await load();
  } catch {
    if (!(await isServerThere())) {
      tellUser('서버에 연결할 수 없습니다. 다시 연결되면 화면이 열립니다.', 'warning');
      do await wait(LOOK_AGAIN_MS);
      while (!(await isServerThere()));
    }
    fetchStylesAgain();
    return load();
  }
}

/** A part of the page whose code is fetched when it is first shown. */
export const lazyPart: typeof lazy = (load) => lazy(() => loadPatiently(load));
