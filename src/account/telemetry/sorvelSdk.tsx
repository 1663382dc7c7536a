import type * as React from 'react';
import { SorvelClient, type SorvelOptions } from './SorvelClient';
import { NoopSpan, type SpanOptions } from './Span';

let current: SorvelClient | null = null;

/** Makes the client that `getSorvel` gives from now on. It waits for its `init`. */
export function createSorvel(options?: SorvelOptions): SorvelClient {
  current = new SorvelClient(options);
  return current;
}

export const getSorvel = (): SorvelClient | null => current;

/** Times what a screen does. Each call begins a trace of its own. */
export function useTrace(operationName: string) {
  const span = current?.startTrace(operationName, { type: 'frontend', critical: true }) ?? null;
  return {
    span,
    endTrace: () => span?.end(),
    startChild: (name: string, options?: SpanOptions) => span?.startChild(name, options) ?? new NoopSpan(),
  };
}

type Runtime = Pick<typeof React, 'createContext' | 'useContext' | 'useEffect' | 'useState'>;

/** Offers a client to the screens below, for as long as they are on the page. */
export function createSorvelProvider({ createContext, useContext, useEffect, useState }: Runtime) {
  const SorvelContext = createContext<SorvelClient | null>(null);

  // biome-ignore lint/correctness/noComponentHookFactories: made once, with the page's own React
  function SorvelProvider({ config, children }: { config?: SorvelOptions; children?: React.ReactNode }) {
    const [firstConfig] = useState(config);
    const [client, setClient] = useState<SorvelClient | null>(null);
    useEffect(() => {
      const made = new SorvelClient(firstConfig);
      let isGone = false;
      void made.init().then(() => {
        if (isGone) return;
        current = made;
        setClient(made);
      });
      return () => {
        isGone = true;
        made.destroy();
        if (current === made) current = null;
      };
    }, [firstConfig]);
    return <SorvelContext value={client}>{children}</SorvelContext>;
  }

  return { SorvelProvider, useSorvel: () => useContext(SorvelContext), SorvelContext };
}
