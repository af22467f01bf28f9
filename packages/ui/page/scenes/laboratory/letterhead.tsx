/*
 * Runs ReportLetterheadScreen against a small fake server, so that a saved change is there at the
 * next read. Each scene calls answers once, when it is defined, and therefore has its own settings
 * and setup.
 */
import type { SettingsResponse } from '@orvane/contracts';
import { ReportLetterheadScreen } from '../../../src/letterhead/plain/letterhead-screen.tsx';
import { LAB_SETTINGS, REPORT_SETUP } from '../../made-up-report.ts';
import type { Scene } from '../../scene.ts';

/** A fake server for the letterhead. It stores changes while the scene is open. */
function answers(first: SettingsResponse): Scene['answers'] {
  let settings = first;
  // The cast widens the type, because removing the image later stores null here.
  let setup = { ...REPORT_SETUP, headerAssetId: 'header' as string | null };
  return {
    getSettings: () => settings,
    getReportSetup: () => setup,
    saveSettings: change => {
      // A change may be partial. Fields it leaves out keep their stored value.
      settings = { ...settings, ...(change as Partial<SettingsResponse>) };
      return settings;
    },
    setLetterheadImage: (slot, image) => {
      // The slot name makes the key: 'header' with an image sets headerAssetId to 'header', and
      // without one to null.
      setup = { ...setup, [`${slot}AssetId`]: image ? slot : null };
      return setup;
    },
    printSampleReport: { outcome: 'opened' },
  };
}

const shown = (settings: SettingsResponse, loggedInOffline = false): Scene => ({
  whole: true,
  answers: answers(settings),
  shows: ({ api, shell }) => <ReportLetterheadScreen api={api} shell={shell} loggedInOffline={loggedInOffline} />,
});

export const Letterhead = shown(LAB_SETTINGS);
export const WithoutDetails = shown({ ...LAB_SETTINGS, labDetails: null, letterheadOptions: null });
export const LoggedInOffline = shown(LAB_SETTINGS, true);
