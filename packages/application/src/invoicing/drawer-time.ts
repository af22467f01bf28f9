import type { FinanceStore, UseCaseContext } from '../store/index.ts';

/**
 * When cash moves or is counted: now, or right after the drawer's last count while the clock isn't past that. Work that
 * waited behind a count can share its millisecond, and a clock can be set back; no count would ever look for such cash.
 */
export function drawerTime(
  { finance }: { finance: Pick<FinanceStore, 'lastCount'> },
  { labComputerId }: Pick<UseCaseContext, 'labComputerId'>,
  now: Date,
): Date {
  const lastCount = finance.lastCount(labComputerId);
  return lastCount ? new Date(Math.max(now.getTime(), Date.parse(lastCount.at) + 1)) : now;
}
