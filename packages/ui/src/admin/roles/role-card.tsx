/*
 * Sums up one role on a card: a line with its permission count and limits, and a fact with the
 * people who have it. Null holders leave that fact out, while an empty list keeps it, as "Held by
 * 0" with the value "Nobody".
 */
import type { StaffRoleSummary } from '@orvane/contracts';
import { RecordCard } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatPercent } from '../../words/money-text.ts';
import { listUpToThreeNames, permissionCount, refundText } from './role-list.ts';

type RoleCardProps = {
  role: StaffRoleSummary;
  /** The names of the people who have this role, or null if the user isn't allowed to see staff. */
  holders: readonly string[] | null;
  actions?: ReactNode;
};

export function RoleCard({ role, holders, actions }: RoleCardProps) {
  const { name, discountLimitBp, refundLimitPaise } = role;
  // Only an undefined limit is skipped. Null is a real value for refunds and passes the check,
  // giving "Refund up to any amount".
  const line = [
    permissionCount(role),
    discountLimitBp !== undefined && `Discount up to ${formatPercent(discountLimitBp)}`,
    refundLimitPaise !== undefined && `Refund up to ${refundText(refundLimitPaise, 'any amount')}`,
  ];
  return (
    <RecordCard
      label="Role card"
      title={name}
      line={joinWithDots(...line)}
      facts={
        holders
          ? [{ label: holders.length === 1 ? 'Held by' : `Held by ${holders.length}`, value: listUpToThreeNames(holders) }]
          : []
      }
      actions={actions}
    />
  );
}
