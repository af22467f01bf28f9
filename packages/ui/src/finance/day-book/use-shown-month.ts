import type { ClosedMonth, MoneyMonth } from '@orvane/contracts';
import { useCallback, useEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useNewest } from '../../reading/use-newest.ts';

type MonthReads = Pick<Bridge, 'moneyMonths' | 'closedMonth'>;

type Shown = { month: string; row: MoneyMonth | null; closed: ClosedMonth | null };

/** Where the shown month stands, with its frozen figures once it is closed. Nothing shows on a guess while these can't be read. */
export function useShownMonth(api: MonthReads, month: string | null, reloadKey: number) {
  const [shown, setShown] = useState<Shown | null>(null);
  const begin = useNewest();

  const reread = useCallback(async () => {
    // Also without a month: the answers still on their way are for another one.
    const isNewest = begin();
    if (month === null) return;
    let row: MoneyMonth | null = null;
    try {
      row = (await api.moneyMonths()).find(one => one.month === month) ?? null;
      if (!isNewest()) return;
      setShown(now => ({ month, row, closed: figuresOf(now, month) }));
      if (row?.status !== 'closed') return;
      const closed = await api.closedMonth(month);
      if (isNewest()) setShown({ month, row, closed });
    } catch {
      if (isNewest()) setShown({ month, row, closed: null });
    }
  }, [api, month, begin]);

  // A change of the key alone reads again.
  useEffect(() => {
    reread();
  }, [reread, reloadKey]);

  /** Shows at once what closing answered, so that no earlier answer offers the closing again. */
  function markClosed(row: MoneyMonth) {
    begin();
    setShown(now => ({ month: row.month, row, closed: figuresOf(now, row.month) }));
    reread();
  }

  const isShown = shown !== null && shown.month === month;
  return { row: isShown ? shown.row : null, closed: isShown ? shown.closed : null, reread, markClosed };
}

/** A month is never opened again, so its figures stay while they are read anew. */
const figuresOf = (shown: Shown | null, month: string) => (shown?.month === month ? shown.closed : null);
