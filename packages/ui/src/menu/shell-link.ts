// The functions with which a page reports its state to the rest of the application, and opens other pages.
import type { Age, Sex } from '@orvane/domain';
import type { ReactNode } from 'react';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import type { GroupId } from './placements.ts';
import type { ScreenId } from './screen-table.ts';

/** A record or view that can be opened from any page. */
export type OpenTarget =
  /** The Flags page sets `tab`, but the field has no effect, because the Invoices page shows invoices without tabs. */
  | { kind: 'patient-invoice'; id: string; number: string; tab?: 'Invoice' }
  | { kind: 'test'; labTestId: string; patientInvoiceId: string }
  /** The collection statement of a day, which sums up what was billed, received and refunded. */
  | { kind: 'collection'; day: string }
  /** The day book (the lab's list of income and expenses) for one day. */
  | { kind: 'voucher-entries'; day: string }
  | { kind: 'vendors' }
  | { kind: 'cash-count' }
  | { kind: 'catalog-test'; id: string; tab?: string }
  | { kind: 'patient'; id: string; name: string }
  | { kind: 'new-patient' };

/** A patient selected for a new invoice. */
export interface PickedPatient {
  id: string;
  name: string;
  phone: string | null;
  sex: Sex;
  age: Age;
}

/**
 * Lets a page use the menu and the top bar around it. The functions stay the same between renders, except `canOpenTarget` and
 * `canOpenEntry`.
 */
export interface ShellLink {
  /** Shows content at the end of the top bar; null removes it. */
  setRowEnd(node: ReactNode): void;
  /**
   * Reports whether the page has unsaved text. Forms should use `useDraft` instead, which combines the states of all forms on the
   * page.
   */
  reportDraft: ReportDraft;
  /** Reports whether the page's main data can't be loaded. */
  reportReadProblem(failing: boolean): void;
  /**
   * Call this after saving a change on this computer. It reloads the sync status and the list of tasks that wait for the user.
   */
  statusChanged(): void;
  /**
   * Calls the listener after each sync, and when the number of unsent changes has changed. Returns a function that removes the
   * listener.
   */
  onSynced(listener: () => void): () => void;
  openNewPatientInvoice(patient?: PickedPatient): void;
  openTarget(target: OpenTarget): void;
  canOpenTarget(kind: OpenTarget['kind']): boolean;
  /** Opens a menu entry. `tab` selects one of its pages. */
  openEntry(group: GroupId, entry: string, tab?: ScreenId): void;
  canOpenEntry(group: GroupId, entry: string): boolean;
}

/**
 * Lets the invoices page use the menu and the top bar. Also tells the invoices page when the user requests a new invoice
 * elsewhere.
 */
export interface CounterLink extends ShellLink {
  /**
   * Calls the listener when the user requests a new invoice. The listener gets the selected patient, if there is one. Returns a
   * function that removes the listener.
   */
  onNewPatientInvoiceAsked(listener: (patient?: PickedPatient) => void): () => void;
}
