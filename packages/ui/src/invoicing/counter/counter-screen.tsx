import { Loading, Notice } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import { problemOf } from '../../words/desk-problems.ts';
import { COUNTER_PROBLEMS } from '../invoicing-problems.ts';
import { useBilling } from '../use-billing.ts';
import type { CounterHost } from './counter-host.ts';
import { NewInvoiceForm } from './new-invoice-form.tsx';
import { hasValidInvoiceCode } from './use-save-invoice.ts';

/**
 * The screen for making one invoice, which also works offline. An empty form reloads the setup, such as channels and clients,
 * after each sync, since it may have been open since the morning. Once the user has started to fill in the form, the setup is
 * reloaded only if no invoice can be saved with the old one.
 */
export function CounterScreen(host: CounterHost) {
  const { shell, onSummary } = host;
  const [hasBegun, setBegun] = useState(false);
  const [round, setRound] = useState(0);
  const billing = useBilling(host.api, { round });
  const follows = !hasBegun || !canBill(billing);
  useEffect(() => (follows ? shell?.onSynced(() => setRound(round => round + 1)) : undefined), [shell, follows]);

  if (!billing) return <Loading from="computer" />;
  if ('refusal' in billing) return <Notice tone="problem">{problemOf(billing.refusal, COUNTER_PROBLEMS)}</Notice>;
  const { setup, limits } = billing;
  if (!setup) return <Notice tone="problem">{COUNTER_PROBLEMS.NO_INVOICING_SETUP}</Notice>;
  return (
    <NewInvoiceForm
      {...host}
      setup={setup}
      limits={limits}
      onSummary={summary => {
        setBegun(summary.hasDraft);
        onSummary(summary);
      }}
    />
  );
}

/** Whether invoices can be saved on this computer. That needs an invoice code, which the administrator assigns. */
const canBill = (billing: ReturnType<typeof useBilling>): boolean =>
  billing !== null && 'setup' in billing && billing.setup !== null && hasValidInvoiceCode(billing.setup);
