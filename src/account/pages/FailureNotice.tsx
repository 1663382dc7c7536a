import { Alert } from '@/ui/kit';

/** In a small window the button that was pressed may be far below. */
const bringIntoView = (notice: HTMLElement | null) => notice?.scrollIntoView({ block: 'nearest' });

/** Says above a form why it was not accepted. */
export const FailureNotice = ({ text, className }: { text: string | undefined; className?: string }) =>
  text && (
    <div ref={bringIntoView} className={className} style={{ scrollMargin: 24 }}>
      <Alert type="danger" showIcon>
        {text}
      </Alert>
    </div>
  );
