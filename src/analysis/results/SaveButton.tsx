/*
 * Draws a button that starts a save on a click and drops its promise, so `onSave` must handle its
 * own failures.
 */
import { Download } from 'lucide-react';
import { Button } from '@/ui/kit';

interface Props {
  disabled?: boolean;
  onSave: () => Promise<void>;
  children: string;
}

/** Offers a result as a file. */
export const SaveButton = ({ disabled, onSave, children }: Props) => (
  <Button size="xs" icon={<Download />} disabled={disabled} onClick={() => void onSave()}>
    {children}
  </Button>
);
