import { Notification, toast } from '@/ui/kit';

/** Tells the user something in passing, at the top of the window. */
export function showMessage(text?: string): void {
  void toast.push(
    <Notification type="info" duration={2000}>
      {text || '네!'}
    </Notification>,
    { placement: 'top-center' },
  );
}
