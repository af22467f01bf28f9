/*
 * Shows a client's account for a range of days as a table. The loaded day book and statements are
 * merged into rows, and a day that the user opens is followed by the rows of its invoices. Voiding
 * an opening balance goes through local state: the row's button stores the opening, which shows
 * the form, and the parent is told once the form is done.
 */
import type { ClientStatement, ClientsSetup } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { DataTable, IconButton, Notice } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import type { DayRange } from '../../finance/report-days.ts';
import { ReportRange } from '../../finance/report-range.tsx';
import { type Behind, useReloadOutdatedBalance } from '../../finance/use-reload-outdated-balance.ts';
import type { RangePicker } from '../../finance/use-report-range.ts';
import { OpenIcon, VoidIcon } from '../../look/action-icons.tsx';
import { modeName } from '../payment-modes.ts';
import { ledgerColumns, type OpenInvoice } from './ledger-columns.tsx';
import { invoiceRows, isVoidedOpening, type LedgerRow, ledgerRows, type OpeningLine } from './ledger-rows.ts';
import { useClientLedger } from './use-client-ledger.ts';
import { VoidOpeningForm } from './void-opening-form.tsx';

export type ClientLedgerProps = {
  api: Pick<Bridge, 'clientDayBook' | 'clientStatements' | 'voidClientOpeningBalance'>;
  client: { clientId: string; name: string; owedPaise: number };
  /** The days to show, or null if the typed range is invalid. */
  range: DayRange | null;
  picker: RangePicker;
  today: string;
  timeZone: string;
  modes: ClientsSetup['paymentModes'];
  /** Changing this number reloads the ledger. */
  version: number;
  canVoidOpening: boolean;
  /** Called if the ledger's balance differs from `client.owedPaise`. `behind` says which of the two must be reloaded. */
  onBehind: (behind: Behind) => void;
  /** Buttons at the end of the line with the date range. */
  actions?: ReactNode;
  openInvoice?: OpenInvoice | undefined;
  onOpenStatement: (statement: ClientStatement) => void;
  onOpeningVoided: () => void;
};

/**
 * Shared by all ledgers as the starting value, so it must stay empty. `toggle` therefore edits a
 * copy.
 */
const NO_DAYS: ReadonlySet<string> = new Set();

/** A client's account with the newest entry on top. Use the client's id as its `key`, since the state belongs to one client. */
export function ClientLedger(props: ClientLedgerProps) {
  const { api, client, range, picker, today, timeZone, modes, version, canVoidOpening, actions } = props;
  const { dayBook, statements, problem } = useClientLedger({ api, clientId: client.clientId, range, version });
  useReloadOutdatedBalance(dayBook, client.owedPaise, props.onBehind);
  // `of` names the date range to which the open days belong.
  const [opened, setOpened] = useState({ of: '', days: NO_DAYS });
  const [voiding, setVoiding] = useState<OpeningLine | null>(null);

  // When the date range changes, all days are collapsed again.
  const shown = range ? `${range.from} ${range.to}` : '';
  // Setting state while rendering makes React render again at once, before the old open days reach
  // the screen. The next pass finds `of` equal to `shown`, so this doesn't loop.
  if (opened.of !== shown) setOpened({ of: shown, days: NO_DAYS });
  const openDays = opened.days;
  function toggle(key: string) {
    const days = new Set(openDays);
    // `delete` returns false if the key wasn't in the set. So an open day is closed, and a closed
    // one is opened.
    if (!days.delete(key)) days.add(key);
    setOpened({ of: shown, days });
  }

  const nameMode = (code: string) => modeName({ paymentModes: modes }, code);
  // Stays empty until the range is valid and both lists have loaded, which is when the loading
  // notice shows. The table reverses this array in place, so it must be computed on each render: a
  // memoized array would flip its order every time.
  const rows = range && dayBook && statements && ledgerRows({ dayBook, statements, range, today, timeZone, modeName: nameMode });

  function rowAction(row: LedgerRow): ReactNode {
    if (row.kind === 'statement') {
      return (
        <IconButton
          icon={<OpenIcon />}
          label="Open"
          collapse="always"
          name={`Open ${row.statement.number}`}
          onClick={() => props.onOpenStatement(row.statement)}
        />
      );
    }
    // Of the remaining rows, only an opening balance can have a button, and only if the user may
    // void it and the day book doesn't show it as voided already.
    if (row.kind !== 'opening' || !canVoidOpening || isVoidedOpening(row.opening, dayBook?.lines ?? [])) return null;
    return (
      <IconButton
        icon={<VoidIcon />}
        label="Void"
        collapse="always"
        name="Void opening balance"
        onClick={() => setVoiding(row.opening)}
      />
    );
  }

  return (
    <div className="grid gap-3">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <ReportRange {...picker} />
        {actions}
      </div>
      {problem && <Notice tone="problem">{problem}</Notice>}
      {range && !problem && !rows && <Notice>Reading the ledger…</Notice>}
      {rows && !problem && (
        <DataTable
          label={`${client.name} ledger`}
          columns={ledgerColumns({ openDays, toggle, openInvoice: props.openInvoice })}
          rows={rows.reverse().flatMap(row => (openDays.has(row.key) ? [row, ...invoiceRows(row)] : [row]))}
          rowKey={row => row.key}
          actions={rowAction}
          actionsWidth="4rem"
          pageSize={0}
          fill={false}
        />
      )}
      {voiding && (
        <VoidOpeningForm
          api={api}
          opening={voiding}
          onDone={() => {
            // Nothing here reloads the rows. The parent has to pass a new `version` after
            // `onOpeningVoided`.
            setVoiding(null);
            props.onOpeningVoided();
          }}
          onClose={() => setVoiding(null)}
        />
      )}
    </div>
  );
}
