/*
 * Wraps the shared money dialog for a client's payment and adds a choice of payment mode beside
 * the amount. The chosen mode is state of this component, not of the dialog. It therefore joins
 * the typed entry twice: when `read` parses it and when `send` passes it to the server.
 */
import type { ClientsSetup } from '@orvane/contracts';
import { isCash } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Notice, SelectField } from '@orvane/ui-kit';
import { useState } from 'react';
import { ClientMoneyDialog, type MoneyFormProps } from './client-money-dialog.tsx';
import { parseClientPayment } from './money-entries.ts';

type PatientPaymentFormProps = MoneyFormProps & {
  api: Pick<Bridge, 'recordClientPayment'>;
  modes: ClientsSetup['paymentModes'];
};

/** Despite its name, this dialog records a payment from a client, not from a patient. */
export function PatientPaymentForm({ api, client, modes, ...form }: PatientPaymentFormProps) {
  // Hidden modes can't be picked for a new payment. If none is left, a notice replaces the select
  // field and `canConfirm` is false, so nothing is sent without a mode.
  const offered = modes.filter(({ hidden }) => !hidden);
  // The first offered mode is preselected. React uses this value on the first render only; after
  // that, only the select field changes the mode.
  const [modeCode, setModeCode] = useState(offered[0]?.code ?? '');
  return (
    <ClientMoneyDialog
      {...form}
      title={`Record payment from ${client.name}`}
      confirmLabel="Record"
      canConfirm={offered.length > 0}
      amountLabel="Amount (₹)"
      dayLabel="Paid on"
      aboutNote="Printed on the client’s statement"
      read={entry => parseClientPayment(entry, modeCode, form.today)}
      send={(id, { amountPaise, day, note }) =>
        api.recordClientPayment(client.clientId, { id, amountPaise, modeCode, paidOn: day, note })
      }
      besideAmount={
        offered.length > 0 ? (
          <div className="grid gap-1.5">
            <SelectField
              label="Mode"
              value={modeCode}
              options={offered.map(({ code, name }) => ({ value: code, label: name }))}
              onChange={setModeCode}
            />
            {isCash(modeCode) && (
              <p className="text-small text-muted">This cash is not part of any drawer’s count. Keep it separate.</p>
            )}
          </div>
        ) : (
          <Notice tone="problem">The payment modes can’t be read here. Reload, or ask an administrator.</Notice>
        )
      }
    />
  );
}
