import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { render } from 'vitest-browser-react';
import { store } from '@/core/state/store';
import '@/ui/theme.css';

/** Draws a screen that reads and writes the application's own store. */
export const renderInStore = (screen: ReactNode) => render(<Provider store={store}>{screen}</Provider>);
