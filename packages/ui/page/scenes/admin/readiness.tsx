/*
 * Shows the setup checklist in several states, and the progress bar on its own. The checklist
 * scenes get a full set of answers from a small fake server that remembers the saved readiness,
 * and a scene replaces single answers by spreading its own over them. Each call of the fake server
 * holds its own settings, so a save in one scene doesn't reach another.
 */
import type { SettingsResponse } from '@orvane/contracts';
import { ReadinessBar } from '../../../src/admin/readiness-bar.tsx';
import { ReadinessScreen } from '../../../src/admin/readiness-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { COMPUTERS } from '../../made-up-computers.ts';
import { INVOICING_SETUP, SETTINGS } from '../../made-up-lab.ts';
import { REPORT_SETUP } from '../../made-up-report.ts';
import { staffAnswers } from '../../made-up-staff.ts';
import { refuse } from '../../refuse.ts';
import type { Scene } from '../../scene.ts';

/** Four of the seven setup steps are still open: the first three and the tax rate. */
function answers(change: Partial<SettingsResponse> = {}): Answers {
  let settings = { ...SETTINGS, ...change };
  return {
    ...staffAnswers(),
    // A function, not a value, so that a read after a save gets the new settings.
    getSettings: () => settings,
    saveSettings: saved => {
      // Takes over nothing but the readiness. A save without it keeps the stored one, and other
      // fields that are sent are ignored.
      settings = { ...settings, readiness: saved.readiness ?? settings.readiness };
      return settings;
    },
    listPatientInvoiceReportSignatories: [],
    getReportSetup: REPORT_SETUP,
    getInvoicingSetup: INVOICING_SETUP,
    listCatalogTests: [],
    listEquipment: [],
    listLabComputers: COMPUTERS,
  };
}

/**
 * The scene's answers win over the defaults. If a scene brings its own settings, getSettings and
 * saveSettings must come from the same call of the fake server, or a save would change settings
 * that are never read.
 */
const shown = (others: Answers = {}, loggedInOffline = false): Scene => ({
  whole: true,
  answers: { ...answers(), ...others },
  shows: ({ api, shell }) => <ReadinessScreen api={api} loggedInOffline={loggedInOffline} shell={shell} />,
});

/**
 * Runs when the screen calls it, so the refusal belongs to that call and not to the loading of
 * this module.
 */
const offline = () => refuse('OFFLINE');

export const Checklist = shown();
/** Only one of the required steps can be loaded, and it is done. */
export const CutOff = shown({
  ...answers({
    labDetails: { labName: 'Kayal Diagnostics', addressLines: [], phone: '', email: '', registrationNumber: '' },
  }),
  listPatientInvoiceReportSignatories: offline,
  getReportSetup: offline,
  getInvoicingSetup: offline,
  listCatalogTests: offline,
  listEquipment: offline,
  listStaff: offline,
  listLabComputers: offline,
});
export const LoggedInOffline = shown({}, true);

export const Bars: Scene = {
  // Covers both ends, 0 and 6 of 6, and a value between them. The bars need no answers because
  // they get their numbers as props.
  shows: () => (
    <div className="grid w-80 gap-6">
      <ReadinessBar done={0} of={6} />
      <ReadinessBar done={4} of={6} />
      <ReadinessBar done={6} of={6} />
    </div>
  ),
};
