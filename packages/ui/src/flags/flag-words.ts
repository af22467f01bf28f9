// Describes flags in words. A flag is the server's note that a record broke a rule.
import type { FlagDetail } from '@orvane/contracts';
import { daysInMonth, ownValue, parseDay } from '@orvane/domain';
import { formatPercent, formatRupees } from '../words/money-text.ts';
import { formatDay } from '../words/time-text.ts';

/**
 * Returns null for a numeric string as well as for a missing key, so '1000' is never formatted as
 * a number. Zero is returned as zero, which callers must tell apart from null.
 */
export function figure(detail: FlagDetail, key: string): number | null {
  const value = ownValue(detail, key);
  return typeof value === 'number' ? value : null;
}

/**
 * An empty string counts as missing. That keeps sentences from being built with a gap where a name
 * or value belongs.
 */
export function word(detail: FlagDetail, key: string): string | null {
  const value = ownValue(detail, key);
  return typeof value === 'string' && value !== '' ? value : null;
}

/**
 * Formats a day from the details of a flag (a warning that a record breaks a rule). Returns null if the day is missing or isn't a
 * real date.
 */
export function dayOf(detail: FlagDetail, key: string): string | null {
  const text = word(detail, key);
  // The shape is checked before parsing, so `parseDay` only gets text with four, two and two
  // digits. '2026-12-3' stops here.
  if (text === null || !/^\d{4}-\d\d-\d\d$/.test(text)) return null;
  const { year, month, day } = parseDay(text);
  // The month is tested first, so `daysInMonth` is called only for months 1 to 12. '2026-13-05'
  // fails on the month; '2026-02-30' passes it but fails because 30 is more than the days in that
  // February.
  return month >= 1 && month <= 12 && day >= 1 && day <= daysInMonth(year, month) ? formatDay(text) : null;
}

/**
 * Fixed text, or a function for flags whose sentence depends on the details. `flagText` tells the
 * two apart with `typeof`.
 */
type Words = string | ((detail: FlagDetail) => string);

/**
 * Returns a function that describes a flag. It looks up `keys` in the flag's details and passes the values to `sentence`. If a
 * value is missing, it returns `plain`.
 */
function filled<Value>(
  plain: string,
  read: (detail: FlagDetail, key: string) => Value | null,
  keys: readonly string[],
  sentence: (...values: Value[]) => string,
): Words {
  return detail => {
    // The values keep the order of `keys`, which must therefore match the parameters of
    // `sentence`. Comparing with null, not testing for truthiness, keeps a 0 such as a refund
    // limit of nothing.
    const values = keys.map(key => read(detail, key)).filter(value => value !== null);
    // One unreadable value is enough to drop the whole sentence. With the keys `discountBp` and
    // `limitBp` and only the first readable, the lengths are 1 and 2, so `plain` is returned.
    return values.length === keys.length ? sentence(...values) : plain;
  };
}

/**
 * Shared by INVALID_AMOUNT and AMOUNT. It has to be defined before WORDS, which reads it while the
 * module loads.
 */
const notAboveZero = filled(
  'Amount not above zero',
  figure,
  ['amountPaise'],
  amount => `Amount not above zero — ${formatRupees(amount)}`,
);

/**
 * Keyed by the `rule` in the details of a LAB_RULE_BROKEN flag, not by the flag's own code.
 */
const LAB_RULES: Readonly<Record<string, string>> = {
  NOT_COLLECTED: 'A lab step done before the sample was collected',
  ALREADY_RELEASED: 'A lab step done after the test was released',
  NOT_SUBMITTED: 'Approved or sent back when not waiting for approval',
  NOT_RELEASED: 'Revised before it was released',
  IS_NOT_DONE: 'A lab step done on a test marked not done',
  NOT_NOT_DONE: 'Reopened when not marked not done',
  VALUES_SAVED: 'Collection undone after values were saved',
  NOT_CLAIMABLE: 'Claimed when it could not be claimed',
  COLLECTED_IN_FUTURE: 'Collected at a time later than it was saved',
  AUTOMATIC_MODE: 'Sent for approval while results released on submit',
  MANUAL_MODE: 'Released on submit while results needed approval',
  TEST_SPLIT: 'A lab step done on a test worked on two computers',
};

/**
 * The keys are lower case because DRAWER_NOT_CASH lowers the mode before looking it up. A mode not
 * listed is shown as it was received, so 'neft' stays 'neft'.
 */
const MODES: Readonly<Record<string, string>> = { upi: 'UPI', card: 'card', cash: 'cash', cheque: 'cheque' };

/**
 * Keyed by flag code. The calls to `filled` run once, when the module loads, and leave functions
 * that read the details later, when a flag is described. A code added here needs its own entry in
 * FIXES, or it will have a description but no instructions.
 */
const WORDS: Readonly<Record<string, Words>> = {
  ACTOR_NOT_PERMITTED: 'Done by someone not permitted at the time',
  ACTOR_DEACTIVATED: 'Done by someone who had been deactivated',

  PATIENT_INVOICE_NUMBER_TAKEN: 'Invoice number used twice',
  PATIENT_INVOICE_NUMBER_INVALID: 'Invoice number not in the usual form',
  DISCOUNT_OVER_LIMIT: filled(
    'Discount over the limit of the person who gave it',
    figure,
    ['discountBp', 'limitBp'],
    (given, limit) => `Discount over the limit — ${formatPercent(given)} given, limit ${formatPercent(limit)}`,
  ),
  LAB_BUSINESS_DAY_MISMATCH: filled(
    'Saved under another lab day than the server’s',
    dayOf,
    ['stated', 'server'],
    (stated, server) => `Saved under ${stated}; the server reads ${server}`,
  ),
  TOTALS_MISMATCH: filled(
    'Totals do not add up',
    figure,
    ['statedTotalPaise', 'computedTotalPaise'],
    (stated, computed) => `Totals do not add up — stated ${formatRupees(stated)}, worked out ${formatRupees(computed)}`,
  ),
  INVALID_DISCOUNT: filled(
    'Discount larger than the items',
    figure,
    ['discountPaise', 'itemsPaise'],
    (discount, items) => `Discount larger than the items — ${formatRupees(discount)} off ${formatRupees(items)}`,
  ),
  DISCOUNT_STATUS_MISMATCH: 'Discount and its approval state do not agree',
  CLIENT_PAYS_DISCOUNT: 'Discount on an invoice the client pays',
  CLIENT_NEEDS_CLIENT: 'Client pays, but no client is named',

  INVALID_AMOUNT: notAboveZero,
  PATIENT_INVOICE_CANCELLED: 'Money taken on a cancelled invoice',
  CLIENT_PAYS: 'Patient paid on an invoice the client pays',
  PATIENT_PAYMENT_EXCEEDS_BALANCE: filled(
    'Paid more than due',
    figure,
    ['overPaise'],
    over => `Paid more than due — ${formatRupees(over)} over`,
  ),
  PATIENT_REFUND_EXCEEDS_PAID: filled(
    'Refunded more than was paid',
    figure,
    ['overPaise'],
    over => `Refunded more than was paid — ${formatRupees(over)} over`,
  ),
  PATIENT_REFUND_OVER_LIMIT: filled(
    'Refund over the limit of the person who gave it',
    figure,
    ['refundPaise', 'limitPaise'],
    (refund, limit) =>
      limit === 0
        ? `Refund of ${formatRupees(refund)} by someone with no refund limit`
        : `Refund over the limit — ${formatRupees(refund)} given, limit ${formatRupees(limit)}`,
  ),
  ALREADY_CANCELLED: 'Cancelled twice',
  REASON_REQUIRED: 'No reason given',

  EXPECTED_MISMATCH: filled(
    'Expected cash differs from the server’s',
    figure,
    ['statedPaise', 'serverPaise'],
    (stated, server) => `Expected cash differs — ${formatRupees(stated)} here, ${formatRupees(server)} on the server`,
  ),
  VOID_ELSEWHERE: 'Drawer entry voided on another computer',

  UNKNOWN_PARAMETER: filled(
    'A value for a parameter the test does not have',
    word,
    ['parameter'],
    parameter => `A value for ${parameter}, a parameter the test does not have`,
  ),
  DUPLICATE_PARAMETER: filled('A parameter with two values', word, ['parameter'], parameter => `${parameter} has two values`),
  NOT_A_NUMBER: filled('Text in a number field', word, ['parameter'], parameter => `Text in ${parameter}, a number field`),
  NOT_AN_OPTION: filled(
    'A value not among its choices',
    word,
    ['parameter'],
    parameter => `${parameter} holds a value not among its choices`,
  ),
  MARKS_MISMATCH: detail => {
    const parameter = word(detail, 'parameter');
    // Without the parameter's name, neither of the sentences below can be formed, so the two
    // values aren't even read.
    if (parameter === null) return 'A calculated value differs from the server’s';
    // These are read as text, not with `figure`: a value that arrives as a number counts as
    // missing here.
    const stated = word(detail, 'stated');
    const worked = word(detail, 'worked');
    // Both values are needed for a comparison. With stated '100' and an empty `worked`, the result
    // is 'LDL worked out differently from the server', without the 100.
    if (stated === null || worked === null) return `${parameter} worked out differently from the server`;
    return `${parameter} worked out differently — ${stated} here, ${worked} on the server`;
  },
  ORDER_EXISTS: 'Lab order made twice for one invoice',
  NOT_RELEASED: 'Revised before it was released',
  // A missing rule and an unlisted one both end in the general sentence. So does 'constructor',
  // since only the table's own keys count.
  LAB_RULE_BROKEN: detail => ownValue(LAB_RULES, word(detail, 'rule') ?? '') ?? 'A lab step done out of order',
  LAB_TWO_CHAINS: detail => {
    // The presence of a number decides, not its size: `supersededReleased: 0` still gives this
    // sentence. It is checked first, so `releasedChains` has no effect when both are there.
    if (figure(detail, 'supersededReleased') !== null) {
      return 'Worked on two computers — a report was printed from work not chosen';
    }
    // A missing count is treated as 0 and gives the short sentence. A count of 1 reads 'one was
    // released' and 2 reads '2 were released'.
    const released = figure(detail, 'releasedChains') ?? 0;
    if (released < 1) return 'Worked on two computers';
    return `Worked on two computers — ${released === 1 ? 'one was' : `${released} were`} released`;
  },

  ALREADY_VOIDED: 'Voided twice',
  PERIOD_INVALID: detail => {
    // `dayOf` returns null both for a missing day and for one that isn't a real date, so the cases
    // below treat the two alike.
    const from = dayOf(detail, 'from');
    const to = dayOf(detail, 'to');
    if (from === null && to === null) return 'Statement period not valid';
    if (from === null || to === null) return 'Statement period has only one end';
    // Both days could be read, so what remains is their order. Nothing here compares them: the
    // sentence relies on the server having raised this flag.
    return `Statement period runs backwards — ${from} to ${to}`;
  },
  NOT_AN_OUTLAB: 'Statement period on a vendor that is not an outlab',
  CATEGORY_KIND: 'Category not for this kind of entry',
  VENDOR_REQUIRED: 'Paid to vendors, but no vendor is named',
  VENDOR_NOT_ALLOWED: 'Income that names a vendor',
  AMOUNT: notAboveZero,
  FUTURE_DAY: filled(
    'Entered for a later day',
    dayOf,
    ['day', 'enteredDay'],
    (day, entered) => `Entered on ${entered} for ${day}, a later day`,
  ),
  DRAWER_NOT_CASH: filled(
    'Drawer entry not in cash',
    word,
    ['mode'],
    mode => `Drawer entry not in cash — paid by ${ownValue(MODES, mode.toLowerCase()) ?? mode}`,
  ),

  RECORD_MISSING: 'Waiting for a record that has not arrived',
};

/** Describes a flag in words. A flag that this version doesn't know is shown by its code. */
export function flagText(code: string, detail: FlagDetail): string {
  const words = ownValue(WORDS, code);
  // Keeps a flag visible when the server sends a code that has no entry in WORDS, for example
  // 'Flag: SOMETHING_NEW'.
  if (words === undefined) return `Flag: ${code}`;
  return typeof words === 'string' ? words : words(detail);
}
