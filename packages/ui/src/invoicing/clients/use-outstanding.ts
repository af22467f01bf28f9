import type { OutstandingReport } from '@orvane/contracts';
import { useEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useNewest } from '../../reading/use-newest.ts';

/** What each client owes by age, by the client's id; null until it was read. A failed reading keeps what was read before. */
export function useOutstanding(api: Pick<Bridge, 'clientsOutstanding'>, loggedInOffline: boolean, version: number) {
  const [aged, setAged] = useState<ReadonlyMap<string, OutstandingReport[number]> | null>(null);
  const begin = useNewest();
  useEffect(() => {
    if (loggedInOffline) return;
    const isNewest = begin();
    api.clientsOutstanding().then(
      report => isNewest() && setAged(new Map(report.map(line => [line.clientId, line]))),
      () => {},
    );
  }, [api, loggedInOffline, version, begin]);
  return aged;
}
