import type { OutstandingReport } from '@orvane/contracts';
import { Button, mainButton, sideButton } from '@orvane/ui-kit';
import { SideFacts, SideFigure } from '../../finance/side-column.tsx';
import { formatPercent, formatRupees } from '../../words/money-text.ts';
import { discountCondition, payerText } from './client-card.tsx';
import type { ClientRow } from './client-list.ts';
import { dayText, monthText } from './client-text.ts';

type ClientSummaryProps = {
  client: ClientRow;
  /** The name of the client's channel, such as "Hospitals". A channel says how patients come to the lab. */
  channel: string;
  /** What the client owes, grouped by how long it has been owed. Undefined if the client owes nothing. */
  aged: OutstandingReport[number] | undefined;
};

/** Shows what the client owes, and the client's terms, such as the discount. */
export function ClientSummary({ client, channel, aged }: ClientSummaryProps) {
  const { owedPaise, billedPaise, percentOffBp } = client;
  const { oldestUnpaidMonth, lastClientPaymentOn } = aged ?? {};
  return (
    <div role="group" aria-label="Client summary" className="grid gap-4">
      <SideFigure
        label={owedPaise < 0 ? 'Paid ahead' : 'Owes now'}
        value={formatRupees(Math.abs(owedPaise))}
        note={`${formatRupees(billedPaise)} billed this month`}
      />
      <SideFacts
        label="Owed"
        facts={[
          { term: 'Oldest unpaid', value: oldestUnpaidMonth && monthText(oldestUnpaidMonth) },
          { term: 'Last payment', value: lastClientPaymentOn && dayText(lastClientPaymentOn) },
        ]}
      />
      <SideFacts
        label="Terms"
        facts={[
          { term: 'Channel', value: channel },
          { term: 'Who pays', value: payerText(client) },
          {
            term: 'Percent off',
            value: percentOffBp !== null && `${formatPercent(percentOffBp)}${discountCondition(client)}`,
          },
        ]}
      />
      <SideFacts
        label="Contact"
        facts={[
          { term: 'Contact person', value: client.contactPerson },
          { term: 'Phone', value: client.phone },
          { term: 'Email', value: client.email },
        ]}
      />
    </div>
  );
}

type ClientStepsProps = { disabled: boolean; onIssue: () => void; onPayment: () => void };

/** These buttons are shown below the client's summary. In a narrow window, they are next to each other at the end of the pane. */
export function StatementAndPaymentButtons({ disabled, onIssue, onPayment }: ClientStepsProps) {
  return (
    <div role="group" aria-label="Main actions" className="grid grid-cols-2 gap-2 border-t bg-paper p-3 xl:grid-cols-1">
      <Button className={sideButton} disabled={disabled} onClick={onIssue}>
        Issue statement
      </Button>
      <Button className={mainButton} disabled={disabled} onClick={onPayment}>
        Record payment
      </Button>
    </div>
  );
}
