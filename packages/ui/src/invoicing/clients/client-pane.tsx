import type { ClientStatement, ClientsSetup, OutstandingReport } from '@orvane/contracts';
import { DetailCrumb, DetailPane, PillTabs, RowMenu } from '@orvane/ui-kit';
import { useRef } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import type { ShellLink } from '../../frame/shell-link.ts';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { AgeTiles, ClientCard } from './client-card.tsx';
import { ClientForm, type ClientFormProps } from './client-form.tsx';
import { ClientLedger, type ClientLedgerProps } from './client-ledger.tsx';
import { type ClientRow, channelName } from './client-list.ts';
import { ClientRates } from './client-rates.tsx';
import { StatementPanel } from './statement-panel.tsx';

export const CLIENT_TABS = ['Ledger', 'Details', 'Rates'] as const;
export type ClientTab = (typeof CLIENT_TABS)[number];

type NewClientPaneProps = ClientFormProps & { newId: string };

export const NewClientPane = (form: NewClientPaneProps) => (
  <DetailPane title="New client" facts="Not saved yet">
    <ClientForm {...form} />
  </DetailPane>
);

type OpenClientPaneProps = Omit<ClientFormProps, 'api' | 'row' | 'newId' | 'onCancel'> & {
  api: Bridge;
  client: ClientRow;
  setup: ClientsSetup;
  /** What clients owe by age; null until it was read. */
  aged: ReadonlyMap<string, OutstandingReport[number]> | null;
  tab: ClientTab;
  onTab: (tab: ClientTab) => void;
  hasTyping: boolean;
  /** Another number begins the details anew. */
  formRound: number;
  ledger: Pick<ClientLedgerProps, 'range' | 'picker' | 'today' | 'timeZone' | 'version' | 'onOwed' | 'onOpeningVoided'> & {
    shell: ShellLink;
  };
  /** One of the client's, in the place of its card and tabs. */
  statement: ClientStatement | null;
  onStatement: (statement: ClientStatement | null) => void;
  /** The client is another lab's than this computer's. */
  away: boolean;
  canSetOpening: boolean;
  onOpening: () => void;
  onSwitch: (hidden: boolean) => void;
  onRatesChanged: () => void;
};

/** The open client: its account, its details and its rates. It serves one client: give it the client's id as its key. */
export function OpenClientPane(props: OpenClientPaneProps) {
  const { api, client, setup, aged, tab, statement, onStatement, canChange, canSetOpening, onFailure, hasTyping } = props;
  const { id, name, hidden } = client;
  const pane = useRef<HTMLDivElement>(null);
  useLostFocus(statement?.id, () =>
    pane.current?.querySelector<HTMLElement>(statement ? 'button' : '[aria-selected=true]')?.focus(),
  );

  if (statement) {
    const onClose = () => onStatement(null);
    return (
      <div ref={pane} className="h-full">
        <DetailPane
          title={`Statement ${statement.number}`}
          card={<DetailCrumb up={{ label: name, onUp: onClose }} here={`Statement ${statement.number}`} escape />}
        >
          <StatementPanel key={statement.id} api={api} statement={statement} timeZone={props.ledger.timeZone} onClose={onClose} />
        </DetailPane>
      </div>
    );
  }

  const { shell, ...ledger } = props.ledger;
  const canOpenInvoices = shell.canOpenTarget('patient-invoice');
  const menu = (
    <RowMenu
      label={`More for ${name}`}
      items={[
        ...(canSetOpening ? [{ label: 'Opening balance', disabled: !canChange, onSelect: props.onOpening }] : []),
        hidden
          ? { label: 'Activate', disabled: !canChange, onSelect: () => props.onSwitch(false) }
          : { label: 'Deactivate', danger: true, disabled: !canChange, onSelect: () => props.onSwitch(true) },
      ]}
    />
  );
  return (
    <div ref={pane} className="h-full">
      <DetailPane
        title={name}
        card={
          <ClientCard
            client={client}
            channel={channelName(setup.patientInvoiceChannels, client)}
            owedPaise={client.owedPaise}
            billedThisMonthPaise={client.billedPaise}
            actions={menu}
          />
        }
      >
        <div className="flex flex-1 flex-col gap-4">
          <PillTabs
            label="Client views"
            look="underline"
            tabs={CLIENT_TABS}
            active={tab}
            onChange={props.onTab}
            marked={hasTyping ? ['Details'] : []}
          />
          {tab === 'Ledger' && (
            <>
              {aged && <AgeTiles aged={aged.get(id)} />}
              <ClientLedger
                {...ledger}
                api={api}
                client={{ clientId: id, name }}
                modes={setup.paymentModes}
                canVoidOpening={canSetOpening && canChange}
                openInvoice={canOpenInvoices ? invoice => shell.openTarget({ kind: 'patient-invoice', ...invoice }) : undefined}
                onOpenStatement={onStatement}
              />
            </>
          )}
          {tab === 'Details' && (
            <ClientForm
              key={props.formRound}
              api={api}
              row={client}
              patientInvoiceChannels={setup.patientInvoiceChannels}
              canChange={canChange}
              onSaved={props.onSaved}
              onCancel={() => {}}
              onDraft={props.onDraft}
              onFailure={onFailure}
            />
          )}
          {tab === 'Rates' && (
            <ClientRates
              api={api}
              client={client}
              rates={setup.rates}
              away={props.away}
              canChange={canChange}
              onChanged={props.onRatesChanged}
              onFailure={onFailure}
            />
          )}
        </div>
      </DetailPane>
    </div>
  );
}
