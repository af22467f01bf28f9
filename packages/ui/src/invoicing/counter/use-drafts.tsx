import { ignoreTypingUntilNoticeClosed, Notice, useLatest } from '@orvane/ui-kit';
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { CounterLink, PickedPatient, ShellLink } from '../../menu/shell-link.ts';
import { LossQuestion } from '../../saving/loss-question.tsx';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { addDraft, type CounterSummary, type Draft, draftId, EMPTY, isSameSummary, MOST_DRAFTS, unsaved } from './drafts.ts';

const FULL_NOTICE = `At most ${MOST_DRAFTS} invoices can be open at once. Save or close one first.`;
const CLOSE_QUESTION = 'Close this invoice? What you typed will be lost.';

type DraftsInput = {
  /** True for users who may make invoices. For others the list of new invoices stays empty. */
  enabled: boolean;
  shell?: ShellLink | CounterLink | undefined;
  /** Reports whether any of the new invoices has unsaved input. */
  onReportDraft?: ReportDraft | undefined;
  /**
   * Called after the user has closed a new invoice without saving. The Close button disappears with the invoice, so this function
   * must move the focus.
   */
  onClosed?: () => void;
};

/**
 * The new invoices that aren't saved yet (drafts), with functions to change them. The functions keep their identity between
 * renders.
 */
export type Drafts = {
  /** The new invoices that aren't saved yet, in the order in which they were started. */
  drafts: readonly Draft[];
  /**
   * How many times a new invoice was started so far. Also counts those already saved or discarded, and attempts that failed
   * because too many were open.
   */
  begun: number;
  /** Starts a new invoice and returns its id, or null if too many are open. */
  add: (patient?: PickedPatient) => string | null;
  summarize: (id: string, summary: CounterSummary) => void;
  /** Closes a new invoice, unless it is being saved. If it contains unsaved input, the user is asked first. */
  close: (id: string) => void;
  /** Removes the form of a new invoice without asking, for example because the invoice was saved. */
  drop: (id: string) => void;
  /**
   * Draw this above the list. It shows a question before an unsaved invoice is closed, and a notice if too many new invoices are
   * open.
   */
  dialogs: ReactNode;
  /** The id of the last new invoice that was started from another page, such as Home. Null if there was none. */
  lastAsked: string | null;
};

type State = { drafts: readonly Draft[]; isFull: boolean };

const NONE: State = { drafts: [], isFull: false };
const silent = () => {};

/** Manages the list of new invoices that aren't saved yet. The caller draws a form for each of them. */
export function useDrafts({ enabled, shell, onReportDraft = silent, onClosed = silent }: DraftsInput): Drafts {
  const [{ drafts, isFull }, setState] = useState(NONE);
  const [closing, setClosing] = useState<string | null>(null);
  const [lastAsked, setLastAsked] = useState<string | null>(null);
  // A ref with the latest state, because a second key press can come before the next render.
  const latest = useRef(NONE);
  const lastNumber = useRef(0);
  const isEnabled = useLatest(enabled);
  const tellClosed = useLatest(onClosed);

  const change = useCallback((next: State) => {
    latest.current = next;
    setState(next);
  }, []);

  const add = useCallback(
    (patient?: PickedPatient) => {
      if (!isEnabled.current) return null;
      const id = draftId(++lastNumber.current);
      const next = addDraft(latest.current.drafts, {
        id,
        summary: EMPTY,
        ...(patient && { startPatient: patient }),
      });
      change({ drafts: next ?? latest.current.drafts, isFull: next === null });
      // The user may already be typing the next patient's tests. They would be added to the invoice that is still open.
      if (next === null) ignoreTypingUntilNoticeClosed();
      return next && id;
    },
    [isEnabled, change],
  );

  const summarize = useCallback(
    (id: string, summary: CounterSummary) => {
      const { drafts, isFull } = latest.current;
      if (!drafts.some(draft => draft.id === id && !isSameSummary(draft.summary, summary))) return;
      change({ drafts: drafts.map(draft => (draft.id === id ? { ...draft, summary } : draft)), isFull });
      // The invoice can't be closed while it is being saved, so the question disappears.
      if (summary.isSaving) setClosing(closing => (closing === id ? null : closing));
    },
    [change],
  );

  const drop = useCallback(
    (id: string) => {
      const left = latest.current.drafts.filter(draft => draft.id !== id);
      if (left.length < latest.current.drafts.length) change({ drafts: left, isFull: false });
    },
    [change],
  );

  const giveUp = useCallback(
    (id: string) => {
      flushSync(() => {
        setClosing(null);
        drop(id);
      });
      tellClosed.current();
    },
    [drop, tellClosed],
  );

  const close = useCallback(
    (id: string) => {
      const draft = latest.current.drafts.find(draft => draft.id === id);
      if (draft?.summary.isSaving) return;
      if (draft && unsaved(draft)) setClosing(id);
      else giveUp(id);
    },
    [giveUp],
  );

  useEffect(() => {
    if (!enabled) change(NONE);
  }, [enabled, change]);

  useEffect(() => {
    if (!enabled || !shell || !('onNewPatientInvoiceAsked' in shell)) return;
    return shell.onNewPatientInvoiceAsked(patient => {
      const id = add(patient);
      if (id) setLastAsked(id);
    });
  }, [enabled, shell, add]);

  useDraft(onReportDraft, drafts.some(unsaved));

  const stay = () => setClosing(null);
  return {
    drafts,
    begun: lastNumber.current,
    add,
    summarize,
    close,
    drop,
    lastAsked,
    dialogs: (
      <>
        {isFull && <Notice tone="problem">{FULL_NOTICE}</Notice>}
        {/* Asks before an unsaved invoice is closed. The question disappears if the invoice was saved in the meantime. */}
        <LossQuestion
          open={drafts.some(({ id }) => id === closing)}
          title={CLOSE_QUESTION}
          stay="Stay"
          onStay={stay}
          goOn="Close it"
          onGoOn={() => closing && giveUp(closing)}
        />
      </>
    ),
  };
}
