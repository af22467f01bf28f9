/*
 * Shows a question while a step of the shell is waiting for an answer, and passes the answer back:
 * true goes on and loses the typed text, false stays.
 */
import { Button, Dialog } from '@orvane/ui-kit';
import type { Steps } from './use-steps.ts';

/** Asks before a step of the shell drops what is typed on the open screen. */
export function LeaveQuestion({ steps: { waiting, answer } }: { steps: Steps }) {
  // With nothing waiting this is false, and the dialog is closed.
  const refreshes = waiting?.to === 'refresh';
  // Closing the dialog counts as staying too, so typed text is lost only after a clear yes.
  const stay = () => answer(false);
  return (
    <Dialog open={waiting !== null} title={refreshes ? 'Refresh this screen?' : 'Leave this screen?'} onClose={stay}>
      <p>What you have typed here will be lost.</p>
      <div className="mt-5 flex justify-end gap-2">
        <Button size="sm" onClick={() => answer(true)}>
          {refreshes ? 'Refresh and lose it' : 'Leave and lose it'}
        </Button>
        <Button size="sm" variant="primary" onClick={stay} data-autofocus="">
          Stay here
        </Button>
      </div>
    </Dialog>
  );
}
