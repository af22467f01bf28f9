// Calculates how much cash a computer's drawer should hold, and checks a count of that cash.
import type { CashDrawerCountRow, CashLedger } from '@orvane/contracts';
import { DomainError } from '../error.ts';
import { sum } from './money-records.ts';

/** Cash that went into or out of a drawer. The amount is never negative; `kind` and `reversal` give the direction. */
export type DrawerMove = CashLedger['moves'][number];

/**
 * Returns by how much a payment, refund or other movement of cash changes the drawer's balance. The result is negative if cash
 * was taken out.
 */
export function drawerChange({
  kind,
  amountPaise,
  reversal = false,
}: Pick<DrawerMove, 'kind' | 'amountPaise' | 'reversal'>): number {
  const putsIn = kind === 'payment' || kind === 'income';
  return putsIn === reversal ? -amountPaise : amountPaise;
}

/**
 * The cash that should be in the cash drawer: the last count, plus what was put in and minus what was taken out after it. Cash
 * that moved at the exact time of the count is already included in the count.
 */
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
