import { Notice, useLatest } from '@orvane/ui-kit';
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { CounterLink, PickedPatient, ShellLink } from '../../frame/shell-link.ts';
import { useDraft } from '../../records/use-draft.ts';
import { LossQuestion } from '../../saving/loss-question.tsx';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { type CounterSummary, type Draft, EMPTY, isSame, MOST_DRAFTS, unsaved, withDraft } from './drafts.ts';

const FULL_NOTICE = `At most ${MOST_DRAFTS} invoices can be open at once. Save or close one first.`;
const CLOSE_QUESTION = 'Close this invoice? What you typed will be lost.';

type DraftsInput = {
  /** For people who make invoices; the others have none. */
  enabled: boolean;
  shell?: ShellLink | CounterLink | undefined;
  /** Told whether any draft holds something unsaved. */
  onReportDraft?: ReportDraft | undefined;
  /** The person closed one, and the button that they pressed has gone with it. */
  onClosed?: () => void;
};

/** All its functions stay the same. */
export type Drafts = {
  /** In the order in which they were begun. */
  drafts: readonly Draft[];
  /** How many have been begun so far. */
  begun: number;
  /** Begins one and gives its id, or null when too many are open. */
  add: (patient?: PickedPatient) => string | null;
  summarize: (id: string, summary: CounterSummary) => void;
  /** Asks first when something would be lost. */
  close: (id: string) => void;
  /** Takes it away at once, as after its invoice was placed. */
  drop: (id: string) => void;
  /** Stand above the host's list. */
  dialogs: ReactNode;
  /** The draft begun for the shell's latest wish for a new invoice. */
  lastAsked: string | null;
};

type State = { drafts: readonly Draft[]; isFull: boolean };

const NONE: State = { drafts: [], isFull: false };
const silent = () => {};

/** Keeps the list of invoices under way. Their forms are the host's: one counter for each draft. */
export function useDrafts({ enabled, shell, onReportDraft = silent, onClosed = silent }: DraftsInput): Drafts {
  const [{ drafts, isFull }, setState] = useState(NONE);
  const [closing, setClosing] = useState<string | null>(null);
  const [lastAsked, setLastAsked] = useState<string | null>(null);
  // Read and written at once: a second key can come before anything is drawn again.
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
      const id = `draft-${++lastNumber.current}`;
      const next = withDraft(latest.current.drafts, { id, summary: EMPTY, ...(patient && { startPatient: patient }) });
      change({ drafts: next ?? latest.current.drafts, isFull: next === null });
      return next && id;
    },
    [isEnabled, change],
  );

  const summarize = useCallback(
    (id: string, summary: CounterSummary) => {
      const { drafts, isFull } = latest.current;
      if (!drafts.some(draft => draft.id === id && !isSame(draft.summary, summary))) return;
      change({ drafts: drafts.map(draft => (draft.id === id ? { ...draft, summary } : draft)), isFull });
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
        {/* An invoice that was placed meanwhile is not asked about any more. */}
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
