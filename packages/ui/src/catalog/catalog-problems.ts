// The error messages of the screens for the lab's catalog.
import { ownValue } from '@orvane/domain';
import { PLACE_PROBLEMS } from '../finance/entry-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';

/** Errors about a short code, which are shown under its field. */
export const SHORT_CODE_PROBLEMS: RefusalWords = {
  SHORT_CODE_TAKEN: 'Another test or package already uses this short code. Choose another.',
  SHORT_CODE_REQUIRED: 'Every test needs a short code. Enter one.',
};

export const CATALOG_PROBLEMS: RefusalWords = {
  ...SHORT_CODE_PROBLEMS,
  ALREADY_TURNED_ON: 'This test is already on. Reload to see it.',
  UNKNOWN_DEPARTMENT: 'That department is not available. Choose another.',
  RULES_OVERLAP: 'Two verified rules overlap for the same sex and age. Change one of them.',
  OFFLINE: 'The catalog needs a connection to the server. Check the connection and try again.',
  NEEDS_ONLINE_LOGIN: 'The catalog needs an online login, and yours has ended. Log out and log in online.',
};

/**
 * The error messages for the screens of tests and packages. They include errors about which machine or outside lab runs a test,
 * and about its cost.
 */
export const TESTS_PROBLEMS: RefusalWords = {
  ...CATALOG_PROBLEMS,
  OFFLINE: 'Tests and packages need a connection to the server. Check the connection and try again.',
  NEEDS_ONLINE_LOGIN: 'Tests and packages need an online login, and yours has ended. Log out and log in online.',
  ...PLACE_PROBLEMS,
};

/** The error messages for importing a list from a file. */
export const FILE_PROBLEMS: RefusalWords = {
  FILE_TOO_BIG: 'That file is too large for a list. Choose a smaller one.',
  NOT_A_TABLE_FILE: 'That file isn’t a CSV or Excel file. Choose another.',
  NOT_A_WORKBOOK: 'That Excel file couldn’t be read. Save it again in your spreadsheet program, then choose it.',
  TOO_MANY_ROWS: 'That file has over 5,000 rows. Split it, and import one part after the other.',
  CSV_UNCLOSED_QUOTE: 'A quotation mark (") in that file has no closing one. Add it, then choose the file again.',
};

/**
 * Returns the message to show under the field "Short code", or null if the error isn't about the short code. `code` is the error
 * code of the form's last error.
 */
export const shortCodeProblemOf = (code: string | null): string | null =>
  (code !== null && ownValue(SHORT_CODE_PROBLEMS, code)) || null;
