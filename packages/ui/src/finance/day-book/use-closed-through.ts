import { useEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useNewest } from '../../reading/use-newest.ts';

/** The latest closed month, `YYYY-MM`. Months close in order, so every day up to its end lies in a closed one. */
export function useClosedThrough(api: Pick<Bridge, 'moneyMonths'>, enabled: boolean, reloadKey: number): string | null {
  const [closedThrough, setClosedThrough] = useState<string | null>(null);
  const begin = useNewest();

  // A change of the key alone reads again.
  useEffect(() => {
    const isNewest = begin();
    if (!enabled) return setClosedThrough(null);
    api.moneyMonths().then(
      months => {
        const closed = months.filter(({ status }) => status === 'closed').map(({ month }) => month);
        if (isNewest()) setClosedThrough(closed.sort().at(-1) ?? null);
      },
      // Without the months there is no warning.
      () => isNewest() && setClosedThrough(null),
    );
  }, [api, enabled, reloadKey, begin]);

  return closedThrough;
}
