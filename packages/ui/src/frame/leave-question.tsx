/*
 * Asks whether to drop the typed text before a waiting step goes on, and passes the choice to
 * `answer`. The dialog is open exactly while `waiting` isn't null.
 */
import { LossQuestion } from '../saving/loss-question.tsx';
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
  // While nothing is waiting, the words for `place` are used, so the closed dialog still has a
  // title and a button text.
  const { title, goOn } = WORDS[waiting?.to ?? 'place'];
  return (
    <LossQuestion
      open={waiting !== null}
      title={title}
      stay="Stay here"
      onStay={() => answer(false)}
      goOn={goOn}
      onGoOn={() => answer(true)}
    >
      <p>What you have typed here will be lost.</p>
    </LossQuestion>
  );
}
