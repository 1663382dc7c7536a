import { type ReactNode, useSyncExternalStore } from 'react';
import { Provider } from 'react-redux';
import { BrowserRouter, HashRouter } from 'react-router';
import { persistor, store } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';
import { App } from './App';
import { ErrorBoundary } from './ErrorBoundary';
import { Loading } from './Loading';
import { SessionGate } from './SessionGate';

const { isStandalone } = getEditionConfig();

// The desktop page may lie anywhere; only a server can answer paths of its own.
const Router = isStandalone ? HashRouter : BrowserRouter;

/** The top of the page. With a server behind it, its session is confirmed before anything of the user's is shown. */
export function AppRoot() {
  const app = (
    <PersistGate>
      <App />
    </PersistGate>
  );
  return (
    <ErrorBoundary>
      <Provider store={store}>
        <Router>{isStandalone ? app : <SessionGate>{app}</SessionGate>}</Router>
      </Provider>
    </ErrorBoundary>
  );
}

/** Waits until what the last run kept is in the store: it would overwrite what the user changes before. */
function PersistGate({ children }: { children: ReactNode }) {
  const hasStarted = useSyncExternalStore(persistor.subscribe, persistor.hasStarted);
  if (hasStarted) return children;
  return (
    <div className="h-screen">
      <Loading />
    </div>
  );
}
