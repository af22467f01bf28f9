import type { CashLedger } from '@orvane/contracts';
import { rangeInstants } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useEffect, useState } from 'react';
import { useAnswer } from '../../reading/use-answer.ts';
import { problemText } from '../../records/office-problems.ts';
import type { DayRange } from '../report-days.ts';
import { useDaysAnswer } from '../use-days-answer.ts';
import { CASH_PROBLEMS } from './cash-problems.ts';
import { writeSeen } from './seen-mismatches.ts';

/** The value that selects this computer's own cash drawer. Its ledger is loaded from this computer, not from the server. */
export const HERE = 'here';

const NO_COUNTERS: CashLedger['counters'] = [];

type Ledger = Pick<CashLedger, 'broughtForwardPaise' | 'moves' | 'counts'>;

export type CashLedgerReads = Pick<Bridge, 'drawerLedger' | 'cashLedger'>;

interface LedgerChoice {
  /** Whether this computer has a cash drawer of its own. */
  here: boolean;
  /** Whether the user can choose the cash drawers of other computers. */
  pickable: boolean;
  range: DayRange | null;
  timeZone: string;
  viewerId: string;
  /** The ledger reloads whenever this number changes. */
  round: number;
}

/** Loads the ledger of the selected drawer and days. `ledger` is null until the response for this selection has arrived. */
export function useLedgerWithDrawerChoice(api: CashLedgerReads, choice: LedgerChoice) {
  const { here, pickable, range, timeZone, viewerId, round } = choice;
  const readCounters = async () => {
    const now = new Date().toISOString();
    return (await api.cashLedger({ from: now, to: now })).counters;
  };
  const others = useAnswer(pickable ? 'counters' : null, readCounters, round);
  const counters = others.answer ?? NO_COUNTERS;

  const [chosen, setDrawer] = useState<string | null>(here ? HERE : null);
  const drawer = chosen ?? counters[0]?.id ?? null;
  const { answer: ledger, refusal } = useDaysAnswer(
    drawer === null ? null : range,
    `${drawer} ${timeZone}`,
    async (days): Promise<Ledger> => {
      const { from, to } = rangeInstants(days, timeZone);
      return drawer === null || drawer === HERE
        ? api.drawerLedger(from, to)
        : api.cashLedger({ labComputerId: drawer, from, to });
    },
    round,
  );
  useEffect(() => {
    if (ledger) writeSeen(viewerId);
  }, [ledger, viewerId]);

  const refused = refusal ?? others.refusal;
  const problem = refused === null ? null : problemText(refused, CASH_PROBLEMS);
  const isReading = !ledger && refusal === null && drawer !== null && range !== null;
  return { counters, drawer, setDrawer, ledger, problem, isReading };
}
