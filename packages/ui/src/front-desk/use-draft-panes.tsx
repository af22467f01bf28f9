import { hasPermission } from '@orvane/domain';
import { type MailboxAdd, type MailboxItem, useLatest } from '@orvane/ui-kit';
import { memo, type ReactNode, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { flushSync } from 'react-dom';
import { makesInvoices } from '../frame/menu/screen-table.ts';
import type { CounterHost } from '../invoicing/counter/counter-host.ts';
import { CounterScreen } from '../invoicing/counter/counter-screen.tsx';
import { draftLabels } from '../invoicing/counter/drafts.ts';
import { useDrafts } from '../invoicing/counter/use-drafts.tsx';
import { isTyping } from '../keys/is-typing.ts';
import { useAddKey } from '../keys/use-add-key.ts';
import type { OpenRow } from '../laboratory/lists/use-open-row.ts';
import { RemoveIcon } from '../look/action-icons.tsx';
import { useInvoicesOut } from '../printing/invoices-out.tsx';
import { leaveField } from '../saving/last-saves.ts';
import { draftRow } from './desk-rows.tsx';
import type { InvoicesInput } from './invoices-input.ts';
import { useMissedSaves } from './use-missed-saves.ts';

type DraftPanesInput = Pick<InvoicesInput, 'api' | 'permissions' | 'shell'> & {
  row: Pick<OpenRow, 'id' | 'focusAsk' | 'open' | 'moveTo' | 'focusList'>;
  /** "Save and print" is offered. */
  canPrint: boolean;
  /** Reads the placed invoice before it takes its counter's place, so that the pane is never drawn empty between them. */
  readSaved?: (patientInvoiceId: string) => Promise<unknown>;
  /** Ends what would keep the saved invoice out of the list. */
  showAll: () => void;
  /** The invoice was placed, and its draft is gone. It takes the keyboard unless the person types in a search by now. */
  onSaved: (patientInvoiceId: string, takesFocus: boolean) => void;
  /** The same, while the person has another one open already, which must not be taken from under their hands. */
  onSavedBehind: () => void;
};

export type DraftPanes = {
  isDraft: (id: string) => boolean;
  rows: readonly MailboxItem[];
  /** How many have been begun so far. */
  begun: number;
  /** A counter for each draft, all of them kept while another row is open. */
  panes: ReactNode;
  dialogs: ReactNode;
  add: MailboxAdd | undefined;
  /** At the end of the list's footer: " · 2 not saved". */
  note: string;
};

const NEW = 'new';
const silent = () => {};

/** The invoices being made, as rows and counters of the list that shows the saved ones. Others than their makers have none. */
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

  const hasBegun = useRef(false);
  useEffect(() => {
    if (!enabled || hasBegun.current) return;
    hasBegun.current = true;
    const first = add();
    if (first) row.open(first, false);
  }, [enabled, add, row.open]);

  // A draft that was closed leaves its place to the first of the others. Before anything is drawn without an open row, since
  // the counters would go with it.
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
  const { note: noteNotSaved, leadsBack } = useMissedSaves({ row, isDraft, place: button });
  const begin = () => {
    if (leadsBack()) return;
    row.moveTo(NEW, () => {
      const id = add();
      if (id) row.open(id, true);
    });
  };
  useAddKey(button, enabled ? begin : undefined);

  // All drafts report together.
  const counterShell = useMemo(() => ({ ...shell, reportDraft: silent }), [shell]);

  const out = useInvoicesOut();
  const latestSaved = useLatest<SavedHandler>(async (id, patientInvoiceId, { print = false }) => {
    await readSaved?.(patientInvoiceId);
    if (print) out.print(api, patientInvoiceId);
    const isOpen = openId.current === id;
    const takesFocus = isCounterShown() && (!isTyping() || isInCounter());
    // Taking a field away that has the focus makes the engine lay out the whole page once more.
    if (isOpen && takesFocus) leaveField();
    // At once, since a frame drawn in between would put off the one with the invoice.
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
      ...draftRow(draft, labels[index] ?? ''),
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

/** The list around the counters is drawn again with each reading, key and choice; they are not. */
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

/** The shell keeps this screen behind others. */
const isCounterShown = () => document.querySelector('[data-counter]:not([hidden])')?.checkVisibility() ?? false;

/** The next click is for another row, which must not move. */
const isRowPointedAt = () => document.querySelector('[data-row]:not([aria-current]):hover') !== null;

const isInCounter = () => Boolean(document.activeElement?.closest('[data-counter]'));

type DraftPaneProps = { label: string; isOpen: boolean; focusAsk: number; children: ReactNode };

function DraftPane({ label, isOpen, focusAsk, children }: DraftPaneProps) {
  const pane = useRef<HTMLElement>(null);
  useEffect(() => {
    // Where the counter is typed into next: its patient, and with one chosen its tests.
    if (isOpen && focusAsk > 0) pane.current?.querySelector<HTMLElement>('input[type=search]')?.focus();
  }, [isOpen, focusAsk]);
  return (
    <section ref={pane} data-counter="" aria-label={label} hidden={!isOpen} className="h-full">
      {children}
    </section>
  );
}
