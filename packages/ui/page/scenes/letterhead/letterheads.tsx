/*
 * Shows the letterheads screen with several letterheads, with none, and after an offline login,
 * which is passed as a prop while the server's answers stay the same.
 */
import type { LetterheadDetail } from '@orvane/contracts';
import { LetterheadsScreen } from '../../../src/letterhead/letterheads-screen.tsx';
import { LETTERHEADS, letterheadServer } from '../../made-up-letterheads.ts';
import type { Scene } from '../../scene.ts';

const shown = (all: readonly LetterheadDetail[], loggedInOffline = false): Scene => ({
  whole: true,
  answers: letterheadServer(all),
  shows: ({ api, shell }) => <LetterheadsScreen api={api} shell={shell} loggedInOffline={loggedInOffline} />,
});

export const Letterheads = shown(LETTERHEADS);
export const Empty = shown([]);
export const LoggedInOffline = shown(LETTERHEADS, true);
