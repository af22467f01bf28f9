import type { FinanceStore, UseCaseContext } from '../store/index.ts';

/**
 * The time to record for cash that moves now. It is always later than the drawer's last count, even if the clock was set back.
 * Otherwise no count would include that cash.
 */
export function getNewCashRecordTime(
  { finance }: { finance: Pick<FinanceStore, 'lastCount'> },
  { labComputerId }: Pick<UseCaseContext, 'labComputerId'>,
  now: Date,
): Date {
  const lastCount = finance.lastCount(labComputerId);
  return lastCount ? new Date(Math.max(now.getTime(), Date.parse(lastCount.at) + 1)) : now;
}
