// The vendors page: the list of vendors, what the lab owes each of them, and their contact details.
import type { VendorBalance } from '@orvane/contracts';
import { calendarDate } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Loading, Mailbox, Notice, Page } from '@orvane/ui-kit';
import { useState } from 'react';
import { useIsWide } from '../../look/use-is-wide.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useLabTimeZone } from '../../reading/lab-time-zone.ts';
import { ServerList } from '../../records/server-list.tsx';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { accountRow, totalOwed } from '../account-list.tsx';
import { useEntrySetup } from '../day-book/use-entry-setup.ts';
import type { DayRange } from '../report-days.ts';
import { useReportRange } from '../use-report-range.ts';
import { useVendors } from './use-vendors.ts';
import { VendorButtons, VendorSummary } from './vendor-card.tsx';
import { type VendorDialogKind, VendorEntryDialog } from './vendor-dialogs.tsx';
import { VendorFilters } from './vendor-filters.tsx';
import { rowDetail, SORTS, vendorPill } from './vendor-list.ts';
import { VendorPane, type VendorTabName } from './vendor-pane.tsx';

/**
 * What the page may do for this user arrives as flags. They are combined further down with whether
 * the list can be changed at the moment, so a right alone doesn't enable a button.
 */
type VendorsScreenProps = {
  api: Bridge;
  /** Whether the user may record invoices from vendors. */
  canRecord: boolean;
  /** Whether the user may set opening balances. */
  canOpen: boolean;
  /** Whether the user may add and change vendors. */
  canEdit?: boolean;
  /**
   * Left out, this counts as false. The page itself never reads it and only hands it to the vendor
   * pane.
   */
  seesCosts?: boolean;
  loggedInOffline: boolean;
  shell: ShellLink;
};

/**
 * Holds back the whole page until the time zone has been read, because today's date and the report
 * range are worked out from it. Keeping the hooks that need the zone in a second component means
 * they never run with a null zone. Only null keeps the loading page up: with `UTC` the page opens
 * and shows a notice.
 */
export function VendorsScreen(props: VendorsScreenProps) {
  const timeZone = useLabTimeZone(props.api);
  if (timeZone !== null) return <Vendors {...props} timeZone={timeZone} />;
  return (
    <Page title="Vendors">
      <Loading from="computer" />
    </Page>
  );
}

function Vendors(props: VendorsScreenProps & { timeZone: string }) {
  // A caller that leaves out `canEdit` gives everyone who may record invoices the right to edit
  // vendors too.
  const { api, canRecord, canOpen, canEdit = canRecord, seesCosts = false, loggedInOffline, shell, timeZone } = props;
  // Worked out on each render in the lab's zone, not the computer's, so a page left open moves on
  // to the next day when it next renders. At 20:00 UTC on 9 November, a lab in India already has
  // 10 November.
  const today = calendarDate(new Date(), timeZone);
  // Undefined until the ledger asks for a statement of certain days. `onMove` clears it, so that
  // one vendor's period isn't carried over to the next.
  const [statementDays, setStatementDays] = useState<DayRange>();
  const { read, vendors, categories, view, look, listed, records, version, ...accounts } = useVendors({
    api,
    shell,
    loggedInOffline,
    onMove: () => setStatementDays(undefined),
  });
  const { catchUp, isUnsent, accountChanged, switchActive, switching } = accounts;
  const { data, canChange, noteFailure } = read;
  const { open: vendor, newId, choose, guard, stepOn, readAgain } = records;
  const { setup } = useEntrySetup(api, canRecord);
  // The list is empty while the setup hasn't been read. Retired categories are dropped, so a new
  // invoice can't be booked under one.
  const expenseCategories = (setup?.voucherEntryCategories ?? []).filter(({ kind, retired }) => kind === 'expense' && !retired);

  // Kept here and not in the pane, because the pane is remounted for each vendor through its
  // `key`. The chosen tab therefore survives a change of vendor, and the summary beside the pane
  // can depend on it.
  const [tab, setTab] = useState<VendorTabName>('Ledger');
  const isWide = useIsWide();
  const days = useReportRange(today);
  // Holds its own copy of the vendor. The list may reload, or another vendor may open, while the
  // dialog is up, and the entry must still go to the vendor it was opened for.
  const [dialog, setDialog] = useState<{ asked: VendorDialogKind; vendor: VendorBalance } | null>(null);
  // The dialog is set inside the callback given to `stepOn`, so it opens only when `stepOn` lets
  // the step happen.
  const ask = (asked: VendorDialogKind, of: VendorBalance) => stepOn(of.id, () => setDialog({ asked, vendor: of }));

  // A new vendor has an id before it is in the list, so `id` can be set while `vendor` is still
  // undefined. The pane is keyed by this id; if it changed on saving, the pane would remount and
  // lose text typed meanwhile.
  const id = newId ?? vendor?.id;
  // Changing needs both the user's right and a list that can be changed now. The New vendor button
  // follows the same `canChange`.
  const form = {
    api,
    categories,
    canChange: canEdit && canChange,
    onFailure: noteFailure,
    ...records.formOf(readAgain, () => setTab('Details')),
  };

  // The subtitle adds up `vendors`, not `listed`, so filters don't alter the total, and it stays
  // away until there is data. Switching tabs goes through `stepOn`, and choosing the current tab
  // again does nothing.
  return (
    <Page title="Vendors" subtitle={data && `Lab owes vendors ${formatRupees(totalOwed(vendors))}`}>
      <ServerList
        read={loggedInOffline ? { ...read, changesOff: null } : read}
        loggedInOffline={loggedInOffline}
        what="Vendors"
        notices={
          <>
            {loggedInOffline && (
              <Notice tone="problem">
                You logged in offline. Vendors are read from the server, so log in online to see them.
              </Notice>
            )}
            {timeZone === 'UTC' && <Notice>The lab’s time zone can’t be read here, so today’s date is in UTC.</Notice>}
            {isUnsent && <Notice>Saved. It will be sent, and shows here, once the server can be reached.</Notice>}
            {switching}
          </>
        }
      >
        <Mailbox
          {...records.rows}
          label="Vendors"
          items={listed.map(one =>
            accountRow(one, { detail: rowDetail(one), muted: one.retired ?? false, pill: vendorPill(one) }),
          )}
          view={view}
          toolbar={<VendorFilters vendors={vendors} view={view} look={look} />}
          sort={{ value: view.order, options: SORTS, onChange: order => look({ order }) }}
          {...(form.canChange && records.adding('New vendor'))}
          empty={
            vendors.length === 0
              ? 'No vendors yet. A lab you send tests to or a supplier you pay is a vendor: add one with New vendor.'
              : 'No vendor matches.'
          }
          footer={`${count(listed.length, 'vendor', 'vendors')} shown`}
          nothingOpen={vendors.length === 0 ? 'No vendors yet' : 'Choose a vendor to see it (↑ ↓ moves)'}
          slimSide
          // In a narrow window, the summary is hidden on the Details tab, so that the form's Save button stays in view.
          side={vendor && (isWide || tab !== 'Details') && <VendorSummary vendor={vendor} />}
          sideFoot={
            vendor &&
            canRecord && (
              <VendorButtons
                retired={vendor.retired}
                disabled={!canChange}
                onInvoice={() => ask({ kind: 'invoice' }, vendor)}
                onDayBook={
                  shell.canOpenTarget('voucher-entries')
                    ? () => shell.openTarget({ kind: 'voucher-entries', day: today })
                    : undefined
                }
              />
            )
          }
        >
          {id !== undefined && (
            <VendorPane
              key={id}
              api={api}
              shell={shell}
              vendor={vendor}
              form={form}
              formRound={records.formRound}
              hasTyping={records.hasTyping}
              may={{ record: canRecord && canChange, open: canOpen && canChange }}
              offersOpening={canOpen}
              seesCosts={seesCosts}
              tab={tab}
              onTab={next => next !== tab && stepOn(id, () => setTab(next))}
              ledger={{ ...days, today, version, onBehind: catchUp }}
              timeZone={timeZone}
              statementDays={statementDays}
              onOpenStatement={(from, to) => {
                // Both updates land in the same render, so the Statement tab opens with the chosen
                // period already set.
                setStatementDays({ from, to });
                setTab('Statement');
              }}
              onOpening={vendor => ask({ kind: 'opening' }, vendor)}
              onVoid={(vendor, line) => ask({ kind: 'void', line }, vendor)}
              onSwitch={active => guard(() => switchActive(id, active))}
              onTouch={() => choose(id)}
            />
          )}
        </Mailbox>
      </ServerList>
      {records.leaveQuestion}
      {dialog && (
        <VendorEntryDialog
          {...dialog}
          api={api}
          vendorCategories={categories}
          expenseCategories={expenseCategories}
          timeZone={timeZone}
          onDone={() => {
            // Only a finished entry calls `accountChanged`; closing the dialog without one leaves
            // the accounts as they were.
            setDialog(null);
            accountChanged();
          }}
          onClose={() => setDialog(null)}
          onDraft={shell.reportDraft}
        />
      )}
    </Page>
  );
}
