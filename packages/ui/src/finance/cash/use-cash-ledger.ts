/*
 * Reads the ledger of one cash drawer and keeps track of which drawer is chosen. One effect loads
 * the list of counters and, if no drawer is chosen yet, picks the first. The other reads the
 * ledger whenever the drawer, the days, the time zone or the version changes. Each answer is
 * stored with the key of its request, so an answer to an earlier choice is never returned for the
 * current one.
 */
import type { CashLedger } from '@orvane/contracts';
import { rangeInstants } from '@orvane/domain';
import { useEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { problemText } from '../../records/problems.ts';
import type { DayRange } from '../report-days.ts';
import { CASH_PROBLEMS } from './cash-problems.ts';
import { writeSeen } from './seen-mismatches.ts';

/** Stands for this counter's own drawer, which is read here and not from the server. */
export const HERE = 'here';

/**
 * The part of the answer that both ways of reading a drawer have in common.
 */
type Ledger = Pick<CashLedger, 'broughtForwardPaise' | 'moves' | 'counts'>;

export type CashLedgerReads = Pick<Bridge, 'drawerLedger' | 'cashLedger'>;

interface LedgerChoice {
  /** This computer is a counter. */
  here: boolean;
  /** Other counters may be read. */
  pickable: boolean;
  /**
   * While this is null, no ledger is read.
   */
  range: DayRange | null;
  timeZone: string;
  viewerId: string;
  /** A change reads the ledger again. */
  version: number;
}

/** The ledger of the chosen drawer for the chosen days; null until the answer for exactly these is there. */
export function useCashLedger(api: CashLedgerReads, choice: LedgerChoice) {
  const { here, pickable, range, timeZone, viewerId, version } = choice;
  const { from, to } = range ?? {};
  const [counters, setCounters] = useState<CashLedger['counters']>([]);
  // A counter starts with its own drawer. Other computers have none until the list of counters
  // arrives.
  const [drawer, setDrawer] = useState<string | null>(here ? HERE : null);
  const [answer, setAnswer] = useState<{ key: string; ledger: Ledger } | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  const key = [drawer, from, to, timeZone, version].join(' ');

  useEffect(() => {
    if (!pickable) return;
    let isOpen = true;
    // Only the counters are used from this answer, so the period starts and ends at the same
    // instant.
    const now = new Date().toISOString();
    api.cashLedger({ from: now, to: now }).then(
      read => {
        if (!isOpen) return;
        setCounters(read.counters);
        // Keeps a drawer that is already chosen, including one picked while the list was loading.
        setDrawer(chosen => chosen ?? read.counters[0]?.id ?? null);
      },
      error => isOpen && setProblem(problemText(error, CASH_PROBLEMS)),
    );
    return () => {
      isOpen = false;
    };
  }, [api, pickable]);

  useEffect(() => {
    if (drawer === null || from === undefined || to === undefined) return;
    let isAsked = true;
    const days = rangeInstants({ from, to }, timeZone);
    setProblem(null);
    const read: Promise<Ledger> =
      drawer === HERE ? api.drawerLedger(days.from, days.to) : api.cashLedger({ labComputerId: drawer, ...days });
    read.then(
      ledger => {
        if (!isAsked) return;
        setAnswer({ key, ledger });
        // Runs only after a successful read that is still wanted, so a failed one doesn't mark the
        // mismatches as seen.
        writeSeen(viewerId);
      },
      error => isAsked && setProblem(problemText(error, CASH_PROBLEMS)),
    );
    // Runs before the next read and on unmount. A late answer or error of the old request is then
    // ignored.
    return () => {
      isAsked = false;
    };
  }, [api, drawer, from, to, timeZone, viewerId, key]);

  // Compared during rendering, so the old ledger disappears at once when the choice changes,
  // before the effect has run.
  const ledger = answer?.key === key ? answer.ledger : null;
  const isReading = !ledger && !problem && drawer !== null && range !== null;
  return { counters, drawer, setDrawer, ledger, problem, isReading };
}
