/*
 * Draws the clients page as a list on one side and the chosen client's pane on the other, once the
 * lab's time zone is known. One hook supplies the rows, the filters and the selection, while the
 * open statement, the tab, the report range and the open dialog are kept here as state. Actions in
 * the pane and its buttons pass through `stepOn`, which receives them as callbacks and so decides
 * when they run. A finished dialog then triggers a fresh read, so that the list and the ledger
 * follow what was recorded.
 */
import type { ClientStatement } from '@orvane/contracts';
import { calendarDate } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Loading, Mailbox, Notice, Page } from '@orvane/ui-kit';
import { useState } from 'react';
import { accountRow, totalOwed } from '../../finance/account-list.tsx';
import { monthOf } from '../../finance/report-days.ts';
import { useReportRange } from '../../finance/use-report-range.ts';
import { useIsWide } from '../../look/use-is-wide.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useLabTimeZone } from '../../reading/lab-time-zone.ts';
import { ListFilters } from '../../records/list-filters.tsx';
import { ServerList } from '../../records/server-list.tsx';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { ClientDialog, type ClientDialogKind } from './client-dialog.tsx';
import { type ClientRow, channelName, clientPill, matches, SHOW_ITEMS, SORTS } from './client-list.ts';
import { ClientPane, type ClientTab } from './client-pane.tsx';
import { ClientSummary, StatementAndPaymentButtons } from './client-summary.tsx';
import { monthsUpTo } from './client-text.ts';
import { useClients } from './use-clients.ts';

export type ClientsScreenProps = {
  api: Bridge;
  /** Whether the user may record and void opening balances, that is, debts from before the lab used this program. */
  canSetOpening: boolean;
  loggedInOffline: boolean;
  /** True if the user has switched from this computer's own lab to another one. The page then shows the clients of that lab. */
  away?: boolean;
  /**
   * Passed to the data hook and the ledger. Its `reportDraft` also receives the drafts typed in
   * the dialogs.
   */
  shell: ShellLink;
};

/** The screen for the clients, which are hospitals and labs that send patients. It shows their balances, terms and rates. */
export function ClientsScreen(props: ClientsScreenProps) {
  const timeZone = useLabTimeZone(props.api);
  // Null means the zone isn't known yet. The rest is a separate component because its hooks need a
  // real zone, and React doesn't allow hooks to be called after an early return in the same
  // component.
  if (timeZone !== null) return <Clients {...props} timeZone={timeZone} />;
  return (
    <Page title="Clients">
      <Loading from="computer" />
    </Page>
  );
}

/**
 * The statement is kept with its client's id, so it is drawn only while that same client is open.
 */
type OpenStatement = { clientId: string; statement: ClientStatement };

function Clients({
  api,
  canSetOpening,
  loggedInOffline,
  away = false,
  shell,
  timeZone,
}: ClientsScreenProps & { timeZone: string }) {
  // The lab's zone decides the date, not the computer's. For example, 20:00 UTC on 31 March is
  // already 01:30 on 1 April in Asia/Kolkata, so "this month" is April there.
  const today = calendarDate(new Date(), timeZone);
  const [opened, openStatement] = useState<OpenStatement | null>(null);
  // `rows` feeds the total owed and the filter counts, while `listed` feeds the visible list and
  // its footer. With 12 rows and 3 of them listed, the footer says 3 clients but the subtitle
  // still adds up all 12.
  const { read, noteFailure, rows, view, look, listed, records, aged, version, ...clients } = useClients({
    api,
    shell,
    loggedInOffline,
    month: monthOf(today),
    // Without this, a statement left open would appear again when the user came back to its
    // client, because the ids would match once more.
    onMove: () => openStatement(null),
  });
  const { readMoneyAgain, readAllAgain, switchActive, switching } = clients;
  // `data` is empty until the first read succeeds. The subtitle waits for it, so a total of zero
  // isn't shown while nothing has been read.
  const { data, canChange } = read;
  const { open: client, newId, choose, stepOn } = records;
  const setup = data?.setup;

  // The tab and the report range live here and not in the pane, because the pane is keyed by
  // client id and loses its own state when the client changes. This way both survive a move to
  // another client.
  const [tab, setTab] = useState<ClientTab>('Ledger');
  // In a narrow window the Details tab drops the summary, but the statement and payment buttons in
  // `sideFoot` stay.
  const isWide = useIsWide();
  const days = useReportRange(today);
  // The row is stored as it was when the dialog opened, so the dialog stays with that client even
  // if the selection or the rows change behind it.
  const [dialog, setDialog] = useState<{ kind: ClientDialogKind; client: ClientRow } | null>(null);

  // The id of a client being added comes before that of the open row. If both are missing, `id` is
  // undefined and no pane is drawn.
  const id = newId ?? client?.id;
  const channels = setup?.patientInvoiceChannels ?? [];
  const form = {
    api,
    patientInvoiceChannels: channels,
    canChange,
    onFailure: noteFailure,
    ...records.formOf(readAllAgain, () => setTab('Details')),
  };
  /** The client whose summary is shown. Null while a statement fills the whole pane. */
  const shown = opened?.clientId === client?.id ? null : client;

  return (
    <Page title="Clients" subtitle={data && `Clients owe ${formatRupees(totalOwed(rows))} in all`}>
      <ServerList
        read={read}
        loggedInOffline={loggedInOffline}
        what="Clients"
        notices={
          <>
            {timeZone === 'UTC' && (
              <Notice>The lab’s time zone can’t be read here, so this month and today’s date are in UTC.</Notice>
            )}
            {switching}
          </>
        }
      >
        <Mailbox
          {...records.rows}
          label="Clients"
          narrow
          items={listed.map(one =>
            accountRow(one, {
              detail: `${channelName(channels, one)} · ${formatRupees(one.billedPaise)} this month`,
              muted: one.hidden,
              pill: clientPill(one),
            }),
          )}
          view={view}
          toolbar={
            <ListFilters
              label="Search clients"
              placeholder="Search by name"
              words={view.words}
              onWords={words => look({ words })}
              show={{
                items: SHOW_ITEMS,
                // Here `id` is a filter choice, not a client. Counting over `rows` keeps the
                // numbers steady while the user types a search.
                countOf: id => rows.filter(one => matches(one, id)).length,
                active: view.show,
                // Clearing the filter falls back to "all", so `view.show` always gets a real
                // choice from here.
                onChange: show => look({ show: show ?? 'all' }),
              }}
            />
          }
          sort={{ value: view.order, options: SORTS, onChange: order => look({ order }) }}
          {...(canChange && records.adding('New client'))}
          empty={
            rows.length === 0
              ? 'No clients yet. A hospital or lab that sends patients is a client: add one with New client.'
              : 'No client matches.'
          }
          footer={`${count(listed.length, 'client', 'clients')} shown`}
          nothingOpen={rows.length === 0 ? 'No clients yet' : 'Choose a client to see it (↑ ↓ moves)'}
          slimSide
          // In a narrow window, the summary is left out on the Details tab. Otherwise it would be below the form, and the Save
          // button wouldn't stay at the bottom of the pane.
          side={
            shown &&
            (isWide || tab !== 'Details') && (
              <ClientSummary client={shown} channel={channelName(channels, shown)} aged={aged?.get(shown.id)} />
            )
          }
          sideFoot={
            shown && (
              <StatementAndPaymentButtons
                disabled={!canChange}
                onIssue={() => stepOn(shown.id, () => setDialog({ kind: 'statement', client: shown }))}
                onPayment={() => stepOn(shown.id, () => setDialog({ kind: 'payment', client: shown }))}
              />
            )
          }
        >
          {setup && id !== undefined && (
            <ClientPane
              key={id}
              api={api}
              client={client}
              setup={setup}
              form={form}
              formRound={records.formRound}
              hasTyping={records.hasTyping}
              tab={tab}
              onTab={next => next !== tab && stepOn(id, () => setTab(next))}
              aged={aged}
              ledger={{
                ...days,
                today,
                timeZone,
                version,
                shell,
                onBehind: clients.catchUp,
                onOpeningVoided: readAllAgain,
              }}
              statement={opened?.clientId === id ? opened.statement : null}
              onStatement={statement => {
                // The client is chosen first because `onMove` clears the statement. State updates
                // in one handler apply in order, so the statement set last is the one that stays.
                choose(id);
                // A null statement passes straight through and closes the open one.
                openStatement(statement && { clientId: id, statement });
              }}
              away={away}
              canSetOpening={canSetOpening}
              onOpening={client => stepOn(id, () => setDialog({ kind: 'opening', client }))}
              onSwitch={active => stepOn(id, () => switchActive(id, active))}
              onRatesChanged={records.readAgain}
              onRatesDraft={records.onDraft}
            />
          )}
        </Mailbox>
      </ServerList>
      {records.leaveQuestion}
      {dialog && setup && (
        <ClientDialog
          kind={dialog.kind}
          api={api}
          client={{ clientId: dialog.client.id, name: dialog.client.name }}
          modes={setup.paymentModes}
          months={monthsUpTo(monthOf(today))}
          today={today}
          onRecorded={() => {
            // Payments and opening balances change what a client owes, so the rows are read again
            // after the dialog closes.
            setDialog(null);
            readAllAgain();
          }}
          onIssued={statement => {
            // The id comes from the dialog's own client, not from the current selection, so the
            // statement can't be attached to another client.
            openStatement({ clientId: dialog.client.id, statement });
            // This sets the tab directly, since `stepOn` already ran before the dialog was opened.
            setTab('Ledger');
            readMoneyAgain();
            setDialog(null);
          }}
          onClose={() => setDialog(null)}
          onDraft={shell.reportDraft}
          onFailure={noteFailure}
        />
      )}
    </Page>
  );
}
