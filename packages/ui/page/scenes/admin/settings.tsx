/*
 * Shows the settings screen, whole or one part of it, on top of a fake server. The builder merges
 * a scene's settings over the lab's usual ones before the server starts, so the first read already
 * has them. Reads and saves then share one variable inside that server. Single answers can be
 * replaced as well, which is how a scene changes or breaks the report setup.
 */
import type { SettingsResponse } from '@orvane/contracts';
import { letterheadTemplate } from '@orvane/templates';
import type { SettingsPart } from '../../../src/admin/settings/settings-form.tsx';
import { SettingsScreen } from '../../../src/admin/settings/settings-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { LAB_SETTINGS, REPORT_SETUP } from '../../made-up-report.ts';
import type { Scene } from '../../scene.ts';

/** A fake server for settings. It stores changes while the scene is open. */
function answers(first: SettingsResponse): Answers {
  let settings = first;
  // Merges one level deep. Fields that aren't sent keep their value, but an object such as
  // labDetails is replaced as a whole, so a caller must send all of it.
  const save = (change: object) => {
    settings = { ...settings, ...change };
    return settings;
  };
  return {
    getSettings: () => settings,
    saveSettings: save,
    // Goes through the same save, so the new logo is in the next read of the settings.
    setLabLogo: logo => save({ logo }),
    getReportSetup: REPORT_SETUP,
    setApprovalMode: approvalMode => ({ ...REPORT_SETUP, approvalMode }),
  };
}

type Options = { settings?: Partial<SettingsResponse>; part?: SettingsPart; loggedInOffline?: boolean; answers?: Answers };

/**
 * The scene's own answers come last and win over the fake server's. Replacing getSettings there
 * would cut reads off from what is saved.
 */
const shown = ({ settings, part = 'all', loggedInOffline = false, answers: other }: Options = {}): Scene => ({
  whole: true,
  answers: { ...answers({ ...LAB_SETTINGS, ...settings }), ...other },
  shows: ({ api, shell }) => <SettingsScreen api={api} part={part} loggedInOffline={loggedInOffline} shell={shell} />,
});

export const Settings = shown();
/**
 * The nulls are spread over the usual settings and replace them. Leaving the fields out would keep
 * the usual values.
 */
export const NewLab = shown({ settings: { labDetails: null, logo: null, keepMonths: null } });
/** The address has four lines, but the letterhead only has room for three. */
export const LongAddress = shown({
  settings: {
    labDetails: {
      labName: 'Kayal Diagnostics',
      addressLines: ['2nd floor', 'Harbour Building', 'Beach Road', 'Kozhikode 673032'],
      phone: '0495 2345678',
      email: 'reports@kayal.example',
      registrationNumber: '',
    },
  },
  answers: {
    getReportSetup: {
      ...REPORT_SETUP,
      letterheadDesigns: { reports: letterheadTemplate('centre'), invoices: letterheadTemplate('band') },
    },
  },
});
export const Info = shown({ part: 'lab' });
export const Computers = shown({ part: 'computers' });
export const WithoutReportSetup = shown({
  answers: {
    // The settings themselves still load, because this is the one answer that is replaced.
    getReportSetup: () => {
      throw new Error('SERVER_ERROR');
    },
  },
});
export const LoggedInOffline = shown({ loggedInOffline: true });
