// Texts about the lab's computers, and checks of their versions and invoice codes (the first part of their invoice numbers).
import { compareAppVersions, type LabComputer, parseAppVersion } from '@orvane/contracts';
import { INVOICE_CODE } from '@orvane/domain';
import { dateText } from '../../words/date-texts.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import type { RefusalWords } from '../../words/refusal.ts';

export const nameOf = ({ name }: LabComputer): string => name ?? 'Unnamed computer';

/** Describes a computer so that it can't be confused with another one of the same name. */
export const describeComputer = (computer: LabComputer): string =>
  joinWithDots(
    nameOf(computer),
    computer.invoiceCode && `Invoice code ${computer.invoiceCode}`,
    `Added ${dateText(computer.createdAt)}`,
  );

export const isRetired = ({ retiredAt }: LabComputer): boolean => Boolean(retiredAt);

/**
 * Whether the computer must be updated before it can sync again, because its version is too old. An unknown version counts as new
 * enough.
 */
export function needsUpdate(computer: LabComputer, minimum: string | null | undefined): boolean {
  const { appVersion } = computer;
  if (!minimum || !appVersion || isRetired(computer)) return false;
  return compareAppVersions(parseAppVersion(appVersion), parseAppVersion(minimum)) < 0;
}

export const NO_CODE = 'No invoice code: it can’t make invoices yet';

const CODE_RULE = 'An invoice code is 1 to 4 capital letters or digits, such as R1.';

export const CODE_PROBLEMS: RefusalWords = {
  INVOICE_CODE_TAKEN: 'Another computer already has that invoice code. Choose another.',
  INVALID_INVOICE_CODE: CODE_RULE,
};

/**
 * Converts the invoice code that the user typed for a computer. An empty text becomes null, and saving null removes the invoice
 * code.
 */
export const readInvoiceCode = (typed: string): string | null => typed.trim().toUpperCase() || null;

export function invoiceCodeError(typed: string): string | null {
  const code = readInvoiceCode(typed);
  return code === null || INVOICE_CODE.test(code) ? null : CODE_RULE;
}
