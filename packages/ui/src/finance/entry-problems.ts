import type { RefusalWords } from '../words/refusal.ts';

/** Error messages for choosing which lab does a test and what the test costs, by error code. */
export const PLACE_PROBLEMS = {
  VENDOR_NOT_FOUND: 'Choose a vendor from the list.',
  NOT_AN_OUTLAB: 'Only a vendor in the Outlab category can have outlab tests.',
  VENDOR_RETIRED: 'That vendor is retired.',
  VENDOR_NOT_OUTLAB: 'Only a vendor in the Outlab category can run tests. Choose an outlab.',
  RATE_EXISTS: 'This test already has a cost there from that date.',
  RATE_BACKDATED:
    'A new cost can’t start before today: invoices from earlier days keep the cost they had. Start it today or later.',
  SOURCE_NOT_FOUND: 'That equipment or outlab is not in the list. Reload and choose again.',
  SOURCE_RETIRED: 'That equipment or outlab is retired. Choose one in use.',
  EQUIPMENT_NAME_TAKEN: 'Another equipment already has this name. Choose another.',
  NO_EQUIPMENT: 'The lab has no equipment in use. Add one under Equipment first.',
} satisfies RefusalWords;

/** Error messages for recording and voiding entries, and for vendors, categories and test costs, by error code. */
export const ENTRY_PROBLEMS = {
  ...PLACE_PROBLEMS,
  CATEGORY_NOT_FOUND: 'Choose a category from the list.',
  CATEGORY_KIND: 'That category is for the other kind of entry. Choose one that matches expense or income.',
  PAYMENT_MODE_NOT_FOUND: 'That payment mode is not in the list.',
  VENDOR_REQUIRED: 'For this category, choose the vendor it was paid to.',
  VENDOR_NOT_ALLOWED: 'Money coming in cannot name a vendor.',
  PAYEE_REQUIRED: 'Say who it was paid to or received from.',
  AMOUNT: 'Enter an amount in rupees above zero, such as 350 or 420.50.',
  FUTURE_DAY: 'The date cannot be in the future.',
  LONG_AGO: 'The date lies before the year 2000. Check its year.',
  COUNTED_SINCE: 'The drawer was counted after this entry was made. Choose the day it was made, or an earlier day.',
  DRAWER_NOT_CASH: 'Only a cash entry can come from, or go into, the drawer.',
  NOT_A_COUNTER: 'This computer has no invoice code, so it has no cash drawer.',
  REASON_REQUIRED: 'Give the reason.',
  VOID_ELSEWHERE: 'This entry moved the drawer of another computer. Cancel it on that computer.',
  TARGET_NOT_FOUND: 'That entry is not on this computer. If it is new, wait for it to sync, then try again.',
  ALREADY_VOIDED: 'That was already cancelled.',
  CATEGORY_RETIRED: 'That category is retired. Choose one that is offered.',
  BUILT_IN_CATEGORY: 'The Outlab category is built in. Its name cannot change and it cannot be retired.',
  VENDOR_IN_USE_AS_OUTLAB: 'Tests run at this vendor, so it must stay an outlab.',
  VOUCHER_ENTRY_CATEGORY_NOT_FOUND: 'That expense category is not in the list.',
  SOURCE_NOT_AVAILABLE:
    'This test can’t run there: that is not where it usually runs, and it has no cost there. A cost can be added on the test in Tests & packages; a change made there reaches this computer with its next sync.',
  TEST_NOT_FOUND: 'That test is no longer on this computer. Refresh to see the latest.',
  PERIOD_INVALID: 'Give both days of the period, the first on or before the last.',
  BUILT_IN: 'This one is built in and cannot be changed.',
  FORBIDDEN: 'You don’t have permission to do this. Ask your administrator.',
  OFFLINE: 'No connection. This is read from the server, so it needs a connection.',
  NOT_FOUND: 'That is no longer there. Someone may have changed it. Refresh to see the latest.',
} satisfies RefusalWords;
