/*
 * Turns the navigation's pending question into a dialog and returns the choice through `answer`:
 * false to stay, true to go on. The text depends on whether a save is running and on what typing
 * would be lost.
 */
import { LossQuestion } from '../saving/loss-question.tsx';
import { SAVING_ENDED, STILL_SAVING, useIsSaving } from '../saving/running-saves.ts';
import type { Steps } from './use-page-navigation.ts';

const LEAVE = { title: 'Leave this screen?', goOn: 'Leave' };
const WORDS = {
  place: LEAVE,
  lab: LEAVE,
  refresh: { title: 'Refresh this screen?', goOn: 'Refresh' },
  logout: { title: 'Log out?', goOn: 'Log out' },
  close: { title: 'Close the window?', goOn: 'Close' },
};

/** Asks before an action that would discard unsaved text on the open page or interrupt a running save. */
export function LeavePageQuestion({ steps: { asked, answer } }: { steps: Steps }) {
  // The fallbacks serve the closed dialog: the hook below must run on every render, even when
  // nothing is asked.
  const { title, goOn } = WORDS[asked?.to ?? 'place'];
  const isSaving = useIsSaving(asked?.leaves ?? 'screen');
  const lostTyping = asked?.lostTyping ?? [];
  const hasDraft = lostTyping.length > 0;
  // A running save takes precedence over typing. With a draft, the refresh button says "Refresh"
  // during the save and "Refresh and lose it" once it has ended.
  const losesTyping = hasDraft && !isSaving;
  return (
    <LossQuestion
      open={asked !== null}
      title={title}
      stay="Stay here"
      onStay={() => answer(false)}
      goOn={losesTyping ? `${goOn} and lose it` : goOn}
      onGoOn={() => answer(true)}
    >
      {isSaving && <p>{STILL_SAVING}</p>}
      {asked && !isSaving && !hasDraft && <p>{SAVING_ENDED}</p>}
      {losesTyping && <p>What you have typed {lostTyping.join(' and ')} will be lost.</p>}
    </LossQuestion>
  );
}
