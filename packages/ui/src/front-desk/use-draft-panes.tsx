import { hasPermission } from '@orvane/domain';
import { type MailboxAdd, type MailboxItem, useLatest } from '@orvane/ui-kit';
import { memo, type ReactNode, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { flushSync } from 'react-dom';
import type { OpenRow } from '../invoice-lists/use-open-row.ts';
import type { CounterHost } from '../invoicing/counter/counter-host.ts';
import { CounterScreen } from '../invoicing/counter/counter-screen.tsx';
import { draftLabels } from '../invoicing/counter/drafts.ts';
import { useDrafts } from '../invoicing/counter/use-drafts.tsx';
import { isTypingOrInMenu } from '../keys/is-typing.ts';
import { useAddKey } from '../keys/use-add-key.ts';
import { RemoveIcon } from '../look/action-icons.tsx';
import { makesInvoices } from '../menu/screen-table.ts';
import { useOngoingInvoiceDeliveries } from '../printing/invoices-out.tsx';
import { blurFocusedField } from '../saving/blur-focused-field.ts';
import { draftRow } from './desk-rows.tsx';
import type { InvoicesInput } from './invoices-input.ts';
import { useReturnToFailedSave } from './use-return-to-failed-save.ts';

type DraftPanesInput = Pick<InvoicesInput, 'api' | 'permissions' | 'shell'> & {
  row: Pick<OpenRow, 'id' | 'focusAsk' | 'open' | 'moveTo' | 'focusList'>;
  /** Whether the form has the button "Save and print". */
  canPrint: boolean;
  /** Loads the saved invoice before its form is removed, so that the pane isn't empty in between. */
  readSaved?: (patientInvoiceId: string) => Promise<unknown>;
  /** Clears the search and the filters, because they could hide the invoice that was just saved. */
  showAll: () => void;
  /**
   * `takesFocus` says whether the saved invoice gets the focus. It is false if the user is typing elsewhere or has left the
   * screen.
   */
  onSaved: (patientInvoiceId: string, takesFocus: boolean) => void;
  /** Called instead of `onSaved` if the user has already opened another invoice, which must stay open. */
  onSavedBehind: () => void;
};

export type DraftPanes = {
  isDraft: (id: string) => boolean;
  rows: readonly MailboxItem[];
  /** How many new invoices were started since the screen was opened. */
  begun: number;
  /** One form for each unsaved invoice. Forms stay mounted while another row is open, so that their input is kept. */
  panes: ReactNode;
  dialogs: ReactNode;
  add: MailboxAdd | undefined;
  /** The end of the list's footer: " · 2 not saved". */
  note: string;
};

const NEW = 'new';
const silent = () => {};

/** The unsaved invoices: their rows in the list and their forms. Users who aren't allowed to make invoices have none. */
export function useDraftPanes(input: DraftPanesInput): DraftPanes {
  const { api, permissions, shell, row, canPrint, readSaved, showAll, onSaved, onSavedBehind } = input;
  const enabled = makesInvoices(permissions);
  const { drafts, begun, add, summarize, close, drop, dialogs, lastAsked } = useDrafts({
    enabled,
    shell,
    onReportDraft: shell.reportDraft,
    onClosed: row.focusList,
  });
  const labels = draftLabels(drafts);
  const isDraft = (id: string) => drafts.some(draft => draft.id === id);

  const openId = useLatest(row.id);

  // The page opens with a new invoice.
  const hasBegun = useRef(false);
  useEffect(() => {
    if (!enabled || hasBegun.current) return;
    hasBegun.current = true;
    const first = add();
    if (first) row.open(first, false);
  }, [enabled, add, row.open]);

  // If the user closes the open unsaved invoice, the first remaining one opens. A layout effect prevents an empty pane in
  // between.
  const openDraft = useRef<string | null>(null);
  useLayoutEffect(() => {
    if (row.id !== null && isDraft(row.id)) openDraft.current = row.id;
    else if (row.id === openDraft.current && row.id !== null) row.open(drafts[0]?.id ?? null, false);
    else openDraft.current = null;
  });

  const { moveTo, open } = row;
  useEffect(() => {
    if (lastAsked) moveTo(lastAsked, () => open(lastAsked, true));
  }, [lastAsked, moveTo, open]);

  const button = useRef<HTMLButtonElement>(null);
  const { note: noteNotSaved, leadsBack } = useReturnToFailedSave({ row, isDraft, place: button });
  const begin = () => {
    if (leadsBack()) return;
    row.moveTo(NEW, () => {
      const id = add();
      if (id) row.open(id, true);
    });
  };
  useAddKey(button, enabled ? begin : undefined);

  // `useDrafts` already reports the unsaved input of all new invoices together. So each form gets a `reportDraft` that does
  // nothing.
  const counterShell = useMemo(() => ({ ...shell, reportDraft: silent }), [shell]);

  /** The draft ids of the saved invoices. Their rows stay in the list for a moment and say "Saved" instead of "Closed". */
  const savedIds = useRef(new Set<string>());
  const out = useOngoingInvoiceDeliveries();
  const latestSaved = useLatest<SavedHandler>(async (id, patientInvoiceId, { print = false }) => {
    await readSaved?.(patientInvoiceId);
    if (print) out.print(api, patientInvoiceId);
    const isOpen = openId.current === id;
    const takesFocus = isCounterShown() && (!isTypingOrInMenu() || isInCounter());
    // Removing a focused field would make the browser lay out the whole page twice. So the focus is removed first.
    if (isOpen && takesFocus) blurFocusedField();
    savedIds.current.add(id);
    // All changes are rendered together. Otherwise the saved invoice would appear one frame later.
    flushSync(() => {
      drop(id);
      if (isOpen && takesFocus && !isRowPointedAt()) showAll();
      if (isOpen) onSaved(patientInvoiceId, takesFocus);
      else onSavedBehind();
    });
  });

  return {
    isDraft,
    begun,
    rows: drafts.map((draft, index) => ({
      ...draftRow(draft, labels[index] ?? '', () => (savedIds.current.has(draft.id) ? 'Saved' : 'Closed')),
      actions: [{ label: 'Close', icon: <RemoveIcon />, onSelect: () => close(draft.id) }],
    })),
    panes: drafts.map(({ id, startPatient }, index) => (
      <DraftPane key={id} label={labels[index] ?? ''} isOpen={row.id === id} focusAsk={row.focusAsk}>
        <DraftCounter
          id={id}
          api={api}
          canRegister={hasPermission(permissions, 'patients.write')}
          canPay={hasPermission(permissions, 'patient-payments.manage')}
          canPrint={canPrint}
          startPatient={startPatient}
          summarize={summarize}
          latestSaved={latestSaved}
          noteNotSaved={noteNotSaved}
          onLeaveToList={row.focusList}
          shell={counterShell}
        />
      </DraftPane>
    )),
    dialogs,
    add: enabled
      ? { label: 'New invoice', title: 'New invoice (Ctrl+N)', keys: 'Control+N', place: 'list', onAdd: begin, ref: button }
      : undefined,
    note: drafts.length > 0 ? ` · ${drafts.length} not saved` : '',
  };
}

type SavedHandler = (id: string, ...saved: Parameters<CounterHost['onSaved']>) => Promise<void>;

type DraftCounterProps = Omit<CounterHost, 'onSummary' | 'onSaved' | 'onNotSaved'> & {
  id: string;
  summarize: (id: string, summary: Parameters<CounterHost['onSummary']>[0]) => void;
  latestSaved: { readonly current: SavedHandler };
  noteNotSaved: (id: string) => void;
};

/** Memoized, because the surrounding list renders again with each load, key press and selection. */
const DraftCounter = memo(function DraftCounter(props: DraftCounterProps) {
  const { id, summarize, latestSaved, noteNotSaved, ...host } = props;
  return (
    <CounterScreen
      {...host}
      onSummary={summary => summarize(id, summary)}
      onSaved={(...saved) => latestSaved.current(id, ...saved)}
      onNotSaved={() => noteNotSaved(id)}
    />
  );
});

/** Whether the invoices screen is visible. While another screen is open, it stays in the page, but hidden. */
const isCounterShown = () => document.querySelector('[data-counter]:not([hidden])')?.checkVisibility() ?? false;

/** Whether the pointer is on a row that isn't open. The row must not move, because the user may be about to click it. */
const isRowPointedAt = () => document.querySelector('[data-row]:not([aria-current]):hover') !== null;

const isInCounter = () => Boolean(document.activeElement?.closest('[data-counter]'));

type DraftPaneProps = { label: string; isOpen: boolean; focusAsk: number; children: ReactNode };

function DraftPane({ label, isOpen, focusAsk, children }: DraftPaneProps) {
  const pane = useRef<HTMLElement>(null);
  useEffect(() => {
    // Focuses the form's first search box. It searches for the patient or, if a patient is chosen, for tests.
    if (isOpen && focusAsk > 0) pane.current?.querySelector<HTMLElement>('input[type=search]')?.focus();
  }, [isOpen, focusAsk]);
  return (
    <section ref={pane} data-counter="" aria-label={label} hidden={!isOpen} className="h-full">
      {children}
    </section>
  );
}
