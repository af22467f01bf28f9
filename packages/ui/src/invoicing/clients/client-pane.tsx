/*
 * Shows one client, or an empty form for a client that is not saved yet. An opened statement
 * replaces the whole pane; otherwise the client's card stands above the ledger, the details form
 * or the rates. The tab, the statement and the form's reset number are props, and changes go back
 * through callbacks, so the pane itself keeps nothing but a ref for the focus. OpenClientCard and
 * Account get the same props with the client narrowed to a saved one.
 */
import type { ClientStatement, ClientsSetup, OutstandingReport } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { DetailCrumb, DetailPane, PillTabs, RowMenu } from '@orvane/ui-kit';
import { useRef } from 'react';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { AgeTiles, ClientCard } from './client-card.tsx';
import { ClientForm, type ClientFormProps } from './client-form.tsx';
import { ClientLedger, type ClientLedgerProps } from './client-ledger.tsx';
import { type ClientRow, channelName } from './client-list.ts';
import { ClientRates } from './client-rates.tsx';
import { StatementPanel } from './statement-panel.tsx';

/**
 * These strings are both the labels on screen and the values that ClientPane compares with `tab`.
 * ClientTab is derived from them, so a renamed tab makes the old comparisons fail type checking.
 */
export const CLIENT_TABS = ['Ledger', 'Details', 'Rates'] as const;
export type ClientTab = (typeof CLIENT_TABS)[number];

type ClientPaneProps = {
  api: Bridge;
  /** The open client, or null for a new one. */
  client: ClientRow | null;
  setup: ClientsSetup;
  /**
   * The row is left out because ClientPane passes its own `client` as the row. The heading and the
   * form therefore can't show different clients.
   */
  form: Omit<ClientFormProps, 'row'>;
  /** Changing this number resets the form that contains the client's details. */
  formRound: number;
  /**
   * Marks the Details tab, so that unsaved typing is noticed while another tab is open.
   */
  hasTyping: boolean;
  tab: ClientTab;
  onTab: (tab: ClientTab) => void;
  /** What each client owes, grouped by how long it has been owed. The keys are client ids. Null until it is loaded. */
  aged: ReadonlyMap<string, OutstandingReport[number]> | null;
  /**
   * Account takes `shell` out of this object and passes the rest on to ClientLedger.
   */
  ledger: Pick<ClientLedgerProps, 'range' | 'picker' | 'today' | 'timeZone' | 'version' | 'onBehind' | 'onOpeningVoided'> & {
    shell: ShellLink;
  };
  /** The monthly statement that the user has opened, or null. It is shown instead of the client's other details. */
  statement: ClientStatement | null;
  /**
   * Null closes the statement and brings back the client's tabs.
   */
  onStatement: (statement: ClientStatement | null) => void;
  /** True if the client belongs to another lab, not to this computer's own lab. */
  away: boolean;
  canSetOpening: boolean;
  onOpening: (client: ClientRow) => void;
  onSwitch: (active: boolean) => void;
  onRatesChanged: () => void;
  onRatesDraft: ReportDraft;
};

/**
 * Use the client's id as the React key, so that each client starts with new state. A new client has its id before it is saved, so
 * saving doesn't reset its form.
 */
export function ClientPane(props: ClientPaneProps) {
  const { client, form, statement, onStatement } = props;
  const pane = useRef<HTMLDivElement>(null);
  // With a statement open, the first button in the pane gets the focus; without one, the selected
  // tab does. A new client has no tabs, so the query finds nothing and the focus is left alone.
  useLostFocus(statement?.id, () =>
    pane.current?.querySelector<HTMLElement>(statement ? 'button' : '[aria-selected=true]')?.focus(),
  );

  // A statement needs a client for its way back. Without one, the code goes on to the form for a
  // new client.
  if (client && statement) {
    const onClose = () => onStatement(null);
    return (
      <div ref={pane} className="h-full">
        <DetailPane
          title={`Statement ${statement.number}`}
          card={<DetailCrumb up={{ label: client.name, onUp: onClose }} here={`Statement ${statement.number}`} escape />}
        >
          <StatementPanel
            key={statement.id}
            api={props.api}
            statement={statement}
            timeZone={props.ledger.timeZone}
            onClose={onClose}
          />
        </DetailPane>
      </div>
    );
  }
  const heading = client
    ? { title: client.name, card: <OpenClientCard {...props} client={client} /> }
    : { title: 'New client', facts: 'Not saved yet' };
  // Just the chosen tab's view is mounted. Local state in the ledger or the rates is lost when the
  // user switches tabs.
  return (
    <div ref={pane} className="h-full">
      <DetailPane {...heading}>
        <div className="flex flex-1 flex-col gap-4">
          {client && (
            <PillTabs
              label="Client views"
              look="underline"
              tabs={CLIENT_TABS}
              active={props.tab}
              onChange={props.onTab}
              marked={props.hasTyping ? ['Details'] : []}
            />
          )}
          {client && props.tab === 'Ledger' && <Account {...props} client={client} />}
          {(!client || props.tab === 'Details') && <ClientForm key={props.formRound} {...form} row={client} />}
          {client && props.tab === 'Rates' && (
            <ClientRates
              api={props.api}
              client={client}
              rates={props.setup.rates}
              away={props.away}
              canChange={form.canChange}
              onChanged={props.onRatesChanged}
              onFailure={form.onFailure}
              onDraft={props.onRatesDraft}
            />
          )}
        </div>
      </DetailPane>
    </div>
  );
}

/**
 * The intersection removes null from `client`, so the two components below need no check for it.
 */
type OpenClientProps = ClientPaneProps & { client: ClientRow };

/**
 * Without `canSetOpening` the opening balance is missing from the menu, while without `canChange`
 * the items stay visible but disabled. `onSwitch` gets the state to change to: true for a hidden
 * client, false for a visible one.
 */
function OpenClientCard({ client, setup, form: { canChange }, canSetOpening, onOpening, onSwitch }: OpenClientProps) {
  const { name, hidden, owedPaise, billedPaise } = client;
  return (
    <ClientCard
      client={client}
      channel={channelName(setup.patientInvoiceChannels, client)}
      owedPaise={owedPaise}
      billedThisMonthPaise={billedPaise}
      actions={
        <RowMenu
          label={`More for ${name}`}
          items={[
            ...(canSetOpening ? [{ label: 'Opening balance', disabled: !canChange, onSelect: () => onOpening(client) }] : []),
            hidden
              ? { label: 'Activate', disabled: !canChange, onSelect: () => onSwitch(true) }
              : { label: 'Deactivate', danger: true, disabled: !canChange, onSelect: () => onSwitch(false) },
          ]}
        />
      }
    />
  );
}

/**
 * While `aged` is null, no tiles are drawn, so that debts not yet loaded don't look like zero.
 * Once it is loaded, a client without an entry gives undefined, which AgeTiles receives.
 */
function Account({
  api,
  client: { id, name, owedPaise },
  setup,
  form,
  aged,
  canSetOpening,
  onStatement,
  ...props
}: OpenClientProps) {
  const { shell, ...ledger } = props.ledger;
  // Without access to patient invoices, the ledger gets undefined instead of a callback that would
  // lead nowhere.
  const canOpenInvoices = shell.canOpenTarget('patient-invoice');
  return (
    <>
      {aged && <AgeTiles aged={aged.get(id)} />}
      <ClientLedger
        {...ledger}
        api={api}
        client={{ clientId: id, name, owedPaise }}
        modes={setup.paymentModes}
        canVoidOpening={canSetOpening && form.canChange}
        openInvoice={canOpenInvoices ? invoice => shell.openTarget({ kind: 'patient-invoice', ...invoice }) : undefined}
        onOpenStatement={onStatement}
      />
    </>
  );
}
