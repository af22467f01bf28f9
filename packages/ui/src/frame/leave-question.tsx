import { Button, Dialog } from '@orvane/ui-kit';
import type { Steps } from './use-steps.ts';

const LEAVE = { title: 'Leave this screen?', goOn: 'Leave and lose it' };
const WORDS = {
  place: LEAVE,
  lab: LEAVE,
  refresh: { title: 'Refresh this screen?', goOn: 'Refresh and lose it' },
  logout: { title: 'Log out?', goOn: 'Log out and lose it' },
  close: { title: 'Close the window?', goOn: 'Close and lose it' },
};

/** Asks before a step of the shell drops what is typed on the open screen. */
export function LeaveQuestion({ steps: { waiting, answer } }: { steps: Steps }) {
  const { title, goOn } = WORDS[waiting?.to ?? 'place'];
  const stay = () => answer(false);
  return (
    <Dialog open={waiting !== null} title={title} onClose={stay}>
      <p>What you have typed here will be lost.</p>
      <div className="mt-5 flex justify-end gap-2">
        <Button size="sm" onClick={() => answer(true)}>
          {goOn}
        </Button>
        <Button size="sm" variant="primary" onClick={stay} data-autofocus="">
          Stay here
        </Button>
      </div>
    </Dialog>
  );
}
