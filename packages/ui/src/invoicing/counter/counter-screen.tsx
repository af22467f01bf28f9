import type { InvoicingSetup } from '@orvane/contracts';
import { Loading, Notice } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import type { CounterLimits } from '../../../../../src/shared/index.ts';
import { problemOf } from '../../access/sign-in-problems.ts';
import { COUNTER_PROBLEMS } from '../invoicing-problems.ts';
import { CounterDesk } from './counter-desk.tsx';
import type { CounterHost } from './counter-host.ts';

type Read = { setup: InvoicingSetup; limits: CounterLimits } | { problem: string };

/** Makes one invoice: patient, order, tests and money. It reads how the lab bills once, and needs no connection. */
export function CounterScreen(host: CounterHost) {
  const { api } = host;
  const [read, setRead] = useState<Read | null>(null);
  useEffect(() => {
    let isOpen = true;
    const refused = (error: unknown): Read => ({ problem: problemOf(error, COUNTER_PROBLEMS) });
    Promise.all([api.invoicingSetup(), api.counterLimits()])
      .then(([setup, limits]) => (setup ? { setup, limits } : refused(new Error('NO_INVOICING_SETUP'))), refused)
      .then(read => isOpen && setRead(read));
    return () => {
      isOpen = false;
    };
  }, [api]);

  if (!read) return <Loading from="computer" />;
  if ('problem' in read) return <Notice tone="problem">{read.problem}</Notice>;
  return <CounterDesk {...host} {...read} />;
}
