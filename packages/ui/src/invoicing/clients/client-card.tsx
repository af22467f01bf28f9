import type { OutstandingReport } from '@orvane/contracts';
import { RecordCard } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { owed } from '../../finance/owed-text.ts';
import { FigureTiles } from '../../finance/side-column.tsx';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatPercent, formatRupees } from '../../words/money-text.ts';
import type { ListedClient } from './client-list.ts';

export const payerText = ({ clientPays }: Pick<ListedClient, 'clientPays'>): string =>
  clientPays ? 'Client pays' : 'Patient pays';

/**
 * Text to add to the client's discount. Patients who pay at the counter pay the full price, so without this text "Patient pays ·
 * 10% off" would promise them a discount.
 */
export const discountCondition = ({ clientPays }: Pick<ListedClient, 'clientPays'>): string =>
  clientPays ? '' : ' when the client pays';

type ClientCardProps = {
  client: ListedClient;
  /** The name of the client's channel, such as "Hospitals". A channel says how patients come to the lab. */
  channel: string;
  owedPaise?: number;
  billedThisMonthPaise?: number;
  actions?: ReactNode;
};

/** A card that shows who pays, the client's discount, contact and balance. */
export function ClientCard({ client, channel, owedPaise, billedThisMonthPaise, actions }: ClientCardProps) {
  const { name, percentOffBp, contactPerson, phone, hidden } = client;
  const line = [
    payerText(client),
    percentOffBp !== null && `${formatPercent(percentOffBp)} off${discountCondition(client)}`,
    contactPerson,
    phone,
    hidden && 'Deactivated',
  ];
  return (
    <RecordCard
      label="Client card"
      title={name}
      aside={channel}
      line={joinWithDots(...line)}
      facts={[
        ...(billedThisMonthPaise === undefined ? [] : [{ label: 'This month', value: formatRupees(billedThisMonthPaise) }]),
        ...(owedPaise === undefined ? [] : [{ label: 'Owes', value: owed(owedPaise) }]),
      ]}
      actions={actions}
    />
  );
}

/**
 * What a client owes, by the age of the debt. If the report doesn't contain the client, `aged` is undefined and all amounts are
 * zero.
 */
export function AgeTiles({ aged }: { aged: OutstandingReport[number] | undefined }) {
  const { current = 0, '1-month': oneMonth = 0, '2-months': twoMonths = 0, '3-plus': older = 0 } = aged?.buckets ?? {};
  const late = (paise: number) => (paise > 0 ? { tone: 'late' as const } : {});
  return (
    <FigureTiles
      label="Owed by age"
      figures={[
        { label: 'This month', value: formatRupees(current) },
        { label: '1 month old', value: formatRupees(oneMonth) },
        { label: '2 months old', value: formatRupees(twoMonths), ...late(twoMonths) },
        { label: '3 months or more', value: formatRupees(older), ...late(older) },
      ]}
    />
  );
}
