// The list of new invoices that aren't saved yet: their summaries and labels, and how another one is added.
import type { PickedPatient } from '../../menu/shell-link.ts';
import { count } from '../../words/count.ts';

export const MOST_DRAFTS = 8;

/** The data that the form of a new invoice passes to the list of invoices. */
export interface CounterSummary {
  /** The name of the chosen patient, or the name typed for a new one. Null if there is neither. */
  patientName: string | null;
  testCount: number;
  /** True if the form contains unsaved input. */
  hasDraft: boolean;
  saved: boolean;
  /** True while the request that saves the invoice is running. The invoice can't be closed then. */
  isSaving: boolean;
}

export const EMPTY: CounterSummary = {
  patientName: null,
  testCount: 0,
  hasDraft: false,
  saved: false,
  isSaving: false,
};

export interface Draft {
  id: string;
  summary: CounterSummary;
  /** The patient for whom the invoice was started. */
  startPatient?: PickedPatient;
}

export const draftId = (number: number): string => `draft-${number}`;

/** Whether this is the id of a new invoice, even if that invoice no longer exists. Saved invoices have other ids. */
export const isDraftId = (id: string): boolean => id.startsWith('draft-');

export const unsaved = ({ summary }: Draft): boolean => summary.hasDraft && !summary.saved;

const isBlank = ({ startPatient, summary }: Draft): boolean => !startPatient && isSameSummary(summary, EMPTY);

const SUMMARY_KEYS = Object.keys(EMPTY) as (keyof CounterSummary)[];

export const isSameSummary = (a: CounterSummary, b: CounterSummary): boolean => SUMMARY_KEYS.every(key => a[key] === b[key]);

/**
 * Adds a new invoice to the list. If it is for a chosen patient, it replaces a new invoice that is still empty. Returns null if
 * too many new invoices are open.
 */
export function addDraft(drafts: readonly Draft[], draft: Draft): readonly Draft[] | null {
  const blank = draft.startPatient ? drafts.findIndex(isBlank) : -1;
  if (blank !== -1) return drafts.with(blank, draft);
  return drafts.length < MOST_DRAFTS ? [...drafts, draft] : null;
}

/** The label of each unsaved invoice, such as "Asha Pillai · 2 tests". If two labels are equal, the second one ends in "(2)". */
export function draftLabels(drafts: readonly Draft[]): string[] {
  const met = new Map<string, number>();
  return drafts.map(({ summary: { patientName, testCount } }) => {
    const label = `${patientName ?? 'New patient'}${testCount > 0 ? ` · ${count(testCount, 'test', 'tests')}` : ''}`;
    const nth = (met.get(label) ?? 0) + 1;
    met.set(label, nth);
    return nth === 1 ? label : `${label} (${nth})`;
  });
}
