// What the shell gives every work screen: the way to tell it something, and to open other places.
import type { Age, Sex } from '@orvane/domain';
import type { ReactNode } from 'react';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import type { GroupId } from './menu/placements.ts';
import type { ScreenId } from './menu/screen-table.ts';

/** A record or view to open on the screen that shows it. */
export type OpenTarget =
  /** The tab "Invoice" opens the money first. */
  | { kind: 'patient-invoice'; id: string; number: string; tab?: 'Invoice' }
  | { kind: 'test'; labTestId: string; patientInvoiceId: string }
  /** The collection statement of a lab day. */
  | { kind: 'collection'; day: string }
  /** The day book at a lab day. */
  | { kind: 'voucher-entries'; day: string }
  | { kind: 'vendors' }
  | { kind: 'cash-count' }
  | { kind: 'catalog-test'; id: string; tab?: string }
  | { kind: 'patient'; id: string; name: string }
  /** The form for someone new, on the screen of the patients. */
  | { kind: 'new-patient' };

/** A patient as picked for an invoice. */
export interface PickedPatient {
  id: string;
  name: string;
  phone: string | null;
  sex: Sex;
  age: Age;
}

/** Its functions stay the same as long as the shell lives, but for what it `can` open, which changes with the menu. */
export interface ShellLink {
  /** What stands at the end of the bar's row; null takes it away. */
  setRowEnd(node: ReactNode): void;
  /** The screen holds unsaved typing or no longer does. Forms share this one mark: they report through `useDraft`. */
  reportDraft: ReportDraft;
  /** The screen's main read fails, or works again. */
  reportReadProblem(failing: boolean): void;
  /** A change was stored here: the sync status and the waiting items are read at once. */
  statusChanged(): void;
  /** Hears each finished sync; gives back the way to stop hearing. */
  onSynced(listener: () => void): () => void;
  openNewPatientInvoice(patient?: PickedPatient): void;
  openTarget(target: OpenTarget): void;
  canOpenTarget(kind: OpenTarget['kind']): boolean;
  /** Opens an entry of the menu, and the screen in it that `tab` names. */
  openEntry(group: GroupId, entry: string, tab?: ScreenId): void;
  canOpenEntry(group: GroupId, entry: string): boolean;
}

/** What the Invoices screen gets of a person who makes invoices. */
export interface CounterLink extends ShellLink {
  /** Hears each wish for a new invoice, with the patient when one was chosen; gives back the way to stop hearing. */
  onNewPatientInvoiceAsked(listener: (patient?: PickedPatient) => void): () => void;
}
