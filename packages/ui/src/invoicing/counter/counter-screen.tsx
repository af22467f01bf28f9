import { Loading, Notice } from '@orvane/ui-kit';
import { problemOf } from '../../common/problems.ts';
import { COUNTER_PROBLEMS } from '../invoicing-problems.ts';
import { useBilling } from '../use-billing.ts';
import { CounterDesk } from './counter-desk.tsx';
import type { CounterHost } from './counter-host.ts';

/** Makes one invoice: patient, order, tests and money. It reads how the lab bills once, and needs no connection. */
export function CounterScreen(host: CounterHost) {
  const billing = useBilling(host.api);
  if (!billing) return <Loading from="computer" />;
  if ('refusal' in billing) return <Notice tone="problem">{problemOf(billing.refusal, COUNTER_PROBLEMS)}</Notice>;
  const { setup, limits } = billing;
  if (!setup) return <Notice tone="problem">{COUNTER_PROBLEMS.NO_INVOICING_SETUP}</Notice>;
  return <CounterDesk {...host} setup={setup} limits={limits} />;
}
