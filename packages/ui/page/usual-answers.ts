import type { Answers } from './made-up-bridge.ts';
import { invoiceView } from './made-up-invoice-view.ts';
import { IN_STEP } from './made-up-lab.ts';
import { preparedReport } from './made-up-report.ts';
import { historyPage } from './made-up-visits.ts';

/** The default responses for all scenes: a lab in Kerala whose data is in sync with the server. */
export const USUAL_ANSWERS: Answers = {
  counterLimits: { discountLimitBp: 1000, refundLimitPaise: null, timeZone: 'Asia/Kolkata' },
  completeFrom: null,
  letterheadSpace: 'print',
  setLetterheadSpace: undefined,
  listFlags: [],
  listConflicts: [],
  syncStatus: IN_STEP,
  // Requests for the invoice that is open in a list.
  patientHistory: historyPage(0, 0),
  prepareReport: preparedReport(),
  getPatientInvoice: invoiceView(),
};
