/*
 * Defines one scene for each of several parts of the invoicing setup, with variants for empty
 * lists and for an offline login. A scene's answers are merged over the standard ones, and its
 * prop changes over the standard props.
 */
import {
  type InvoicingSetupPart,
  InvoicingSetupScreen,
  type InvoicingSetupScreenProps,
} from '../../../src/invoicing/setup/invoicing-setup-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { auditEntry, INVOICING_SETUP } from '../../made-up-lab.ts';
import { setupAnswers } from '../../made-up-setup.ts';
import type { Scene } from '../../scene.ts';

const shown = (part: InvoicingSetupPart, answers: Answers = {}, change: Partial<InvoicingSetupScreenProps> = {}): Scene => ({
  whole: true,
  answers: { ...setupAnswers(), listAudit: { entries: [auditEntry(1)], nextCursor: null }, ...answers },
  shows: ({ api, shell }) => (
    <InvoicingSetupScreen api={api} part={part} loggedInOffline={false} shell={shell} audit={api} {...change} />
  ),
});

export const Channels = shown('channels');
export const Doctors = shown('doctors');
export const NoDoctors = shown('doctors', setupAnswers(INVOICING_SETUP));
export const Charges = shown('charges');
export const ExpenseCategories = shown('expense-categories');
export const NoIncomeCategories = shown('income-categories', setupAnswers(INVOICING_SETUP));
export const VendorCategories = shown('vendor-categories');
export const LoggedInOffline = shown('charges', {}, { loggedInOffline: true });
