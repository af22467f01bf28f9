// The invoices under way at the counter: what the list knows of each, and how it takes new ones.
import type { PickedPatient } from '../../frame/shell-link.ts';
import { count } from '../../words/count.ts';

export const MOST_DRAFTS = 8;

/** What a counter says of itself. */
export interface CounterSummary {
  /** Also of someone new who is still to be registered. */
  patientName: string | null;
  testCount: number;
  /** Something was typed that is not placed yet. */
  hasDraft: boolean;
  saved: boolean;
}

export const EMPTY: CounterSummary = { patientName: null, testCount: 0, hasDraft: false, saved: false };

export interface Draft {
  id: string;
  summary: CounterSummary;
  /** For whom it was begun. */
  startPatient?: PickedPatient;
}

export const unsaved = ({ summary }: Draft): boolean => summary.hasDraft && !summary.saved;

const isBlank = ({ startPatient, summary }: Draft): boolean => !startPatient && isSame(summary, EMPTY);

export const isSame = (a: CounterSummary, b: CounterSummary): boolean =>
  a.patientName === b.patientName && a.testCount === b.testCount && a.hasDraft === b.hasDraft && a.saved === b.saved;

/** The list with a new draft in it; one for a patient takes the place of a blank one. Null when there are too many. */
export function withDraft(drafts: readonly Draft[], draft: Draft): readonly Draft[] | null {
  const blank = draft.startPatient ? drafts.findIndex(isBlank) : -1;
  if (blank !== -1) return drafts.with(blank, draft);
  return drafts.length < MOST_DRAFTS ? [...drafts, draft] : null;
}

/** As in "Asha Pillai · 2 tests"; those that would read the same are told apart by a number. */
export function draftLabels(drafts: readonly Draft[]): string[] {
  const met = new Map<string, number>();
  return drafts.map(({ summary: { patientName, testCount } }) => {
    const label = `${patientName ?? 'New patient'}${testCount > 0 ? ` · ${count(testCount, 'test', 'tests')}` : ''}`;
    const nth = (met.get(label) ?? 0) + 1;
    met.set(label, nth);
    return nth === 1 ? label : `${label} (${nth})`;
  });
}
