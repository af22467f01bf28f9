/*
 * Shows the screen that tells who can do what, with the usual staff answers, with a staff list
 * that is refused, and for a login made offline.
 */
import { WhoCanScreen } from '../../../src/admin/roles/who-can-screen.tsx';
import { staffAnswers } from '../../made-up-staff.ts';
import type { Scene } from '../../scene.ts';

const shown = (answers: Scene['answers'] = {}, loggedInOffline = false): Scene => ({
  whole: true,
  answers: { ...staffAnswers(), ...answers },
  shows: ({ api, shell }) => <WhoCanScreen api={api} loggedInOffline={loggedInOffline} shell={shell} />,
});

export const WhoCan = shown();
/**
 * Replaces one answer, so the roles still load.
 */
export const WithoutStaff = shown({
  listStaff: () => {
    throw new Error('FORBIDDEN');
  },
});
export const LoggedInOffline = shown({}, true);
