/*
 * Lays the sample components out in two columns and lets a button switch the page between light
 * and dark. One flag holds the mode and travels by two routes: an effect puts it on the root
 * element as a class, and the config provider hands it to components that read the config. Both
 * routes have to follow the same flag, or parts styled by the class and parts styled by the config
 * would disagree.
 */
import { useEffect, useState } from 'react';
import { Button, KitConfigProvider, useKitConfig } from '@/ui/kit';
import { ButtonSamples } from './ButtonSamples';
import { ChartSamples } from './ChartSamples';
import { ChoiceSamples } from './ChoiceSamples';
import { DateSamples } from './DateSamples';
import { DisplaySamples } from './DisplaySamples';
import { InputSamples } from './InputSamples';
import { MenuSamples } from './MenuSamples';
import { MessageSamples } from './MessageSamples';
import { PageSamples } from './PageSamples';
import { ProgressSamples } from './ProgressSamples';
import { RecordSamples } from './RecordSamples';
import { SurfaceSamples } from './SurfaceSamples';
import { TableSamples } from './TableSamples';
import { UploadSamples } from './UploadSamples';
import { WidgetSamples } from './WidgetSamples';

/** Every control in its sizes and states. Opened by hand during development: "/gallery.html". */
export function Gallery() {
  // The hash counts only for the first render: "#dark" starts the page dark, and later changes of
  // the hash don't reach the state.
  const [isDark, setIsDark] = useState(location.hash === '#dark');
  // Read outside the provider below, so this is the surrounding config. The spread keeps its other
  // settings and replaces only mode.
  const config = useKitConfig();

  useEffect(() => {
    // The second argument sets the class to match the flag instead of flipping it, so running the
    // effect again gives the same result.
    document.documentElement.classList.toggle('dark', isDark);
  }, [isDark]);

  return (
    <KitConfigProvider value={{ ...config, mode: isDark ? 'dark' : 'light' }}>
      <main className="mx-auto max-w-5xl p-6">
        <header className="mb-4 flex items-center justify-between">
          <h1>Controls</h1>
          <Button onClick={() => setIsDark(!isDark)}>{isDark ? '라이트 모드' : '다크 모드'}</Button>
        </header>
        <div className="columns-2 gap-8 [&>section]:break-inside-avoid">
          <ButtonSamples />
          <InputSamples />
          <MenuSamples />
          <ChoiceSamples />
          <SurfaceSamples />
          <PageSamples />
          <RecordSamples />
          <TableSamples />
          <ProgressSamples />
          <WidgetSamples />
          <DateSamples />
          <UploadSamples />
          <ChartSamples />
          <MessageSamples />
          <DisplaySamples />
        </div>
      </main>
    </KitConfigProvider>
  );
}
