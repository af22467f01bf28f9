// What a counter's cash drawer should hold, and the test that a count of it must pass.
import type { CashDrawerCountRow, CashLedger } from '@orvane/contracts';
import { DomainError } from '../error.ts';
import { sum } from './money-records.ts';

/** Cash that went into or out of a drawer; the amount is never signed, its kind says which way it went. */
export type DrawerMove = CashLedger['moves'][number];

/** What a move changes in the drawer: above zero what it puts in. */
export function drawerChange({
  kind,
  amountPaise,
  reversal = false,
}: Pick<DrawerMove, 'kind' | 'amountPaise' | 'reversal'>): number {
  const putsIn = kind === 'payment' || kind === 'income';
  return putsIn === reversal ? -amountPaise : amountPaise;
}

/** What the last count found and every move since; one at the very instant of the count was in it. */
export function drawerExpected(
  lastCount: Pick<CashDrawerCountRow, 'at' | 'countedPaise'> | null,
  moves: readonly Omit<DrawerMove, 'details'>[],
): number {
  const countedAt = lastCount ? Date.parse(lastCount.at) : Number.NEGATIVE_INFINITY;
  const since = moves.filter(move => Date.parse(move.at) > countedAt);
  return (lastCount?.countedPaise ?? 0) + sum(since, drawerChange);
}

export interface CountInput {
  countedPaise: number;
  expectedPaise: number;
  reason: string | null;
}

export function checkCashDrawerCount({ countedPaise, expectedPaise, reason }: CountInput): void {
  if (countedPaise < 0) throw new DomainError('NEGATIVE_COUNT', 'The counted amount cannot be negative');
  if (countedPaise !== expectedPaise && !reason?.trim()) {
    throw new DomainError('REASON_REQUIRED', 'Give a reason when the count differs from what was expected');
  }
}
