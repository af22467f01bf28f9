import { GO_AHEAD_REASON_TEXT } from '../../printing/send-dialog.tsx';
import type { RefusalWords } from '../../words/refusal.ts';

export type ReportWay = 'print' | 'save' | 'whatsapp' | 'in-person';

/**
 * The ways to give out a report. `key` is the shortcut, or null if there is none. `phrase` completes the warning "Take the
 * payment first, or give a reason to … anyway."
 */
export const ACTIONS: Readonly<Record<ReportWay, { key: string | null; phrase: string }>> = {
  print: { key: 'p', phrase: 'print the report' },
  save: { key: 's', phrase: 'save the report' },
  whatsapp: { key: 'w', phrase: 'send the report' },
  'in-person': { key: null, phrase: 'hand the report over' },
};

export const wayOfKey = (key: string | null): ReportWay | undefined =>
  (Object.keys(ACTIONS) as ReportWay[]).find(way => key !== null && ACTIONS[way].key === key);

export const PROBLEMS: RefusalWords = {
  FORBIDDEN: 'You don’t have permission to do that. Ask your administrator.',
  PATIENT_NOT_HELD: 'This patient is not on this computer yet, so the report cannot be made. Wait for the next sync.',
  NOT_RELEASED: 'One of those tests is no longer released as it was. Open the report again.',
  TEST_NOT_FOUND: 'One of those tests is no longer on this invoice. Open the report again.',
  TEST_SPLIT: 'Two computers worked on the same test. Ask an approver to choose which work to keep, then try again.',
  PDF_UNAVAILABLE: 'PDFs cannot be made on this computer: the app’s PDF files are missing. Reinstall the app.',
  PRINT_FAILED: 'The report could not be printed or opened. Choose Send report › As PDF and print the file.',
  GO_AHEAD_REASON_REQUIRED: GO_AHEAD_REASON_TEXT,
};

/** The error codes that mean that the panel shows outdated data. The report must then be loaded again. */
export const OUT_OF_DATE: ReadonlySet<string> = new Set(['GO_AHEAD_REASON_REQUIRED', 'NOT_RELEASED', 'TEST_NOT_FOUND']);
