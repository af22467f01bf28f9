import type { Answers } from './made-up-bridge.ts';
import { invoiceView } from './made-up-invoice-view.ts';
import { IN_STEP } from './made-up-lab.ts';
import { preparedReport } from './made-up-report.ts';
import { historyPage } from './made-up-visits.ts';

/** What every scene answers unless it says otherwise: a lab in Kerala, in step with its server. */
export const USUAL_ANSWERS: Answers = {
  counterLimits: { discountLimitBp: 1000, refundLimitPaise: null, timeZone: 'Asia/Kolkata' },
  letterheadSpace: 'print',
  setLetterheadSpace: undefined,
  listFlags: [],
  listConflicts: [],
  syncStatus: IN_STEP,
  // Of the invoice that a list has open
  patientHistory: historyPage(0, 0),
  prepareReport: preparedReport(),
  getPatientInvoice: invoiceView(),
};
