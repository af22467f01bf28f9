/*
 * Picks the form for one of three tasks on a client's account and passes it the shared props,
 * including `api`, which travels in `form`. Payments and opening balances both end in
 * `onRecorded`, whereas a statement has its own callback, because the caller receives the issued
 * statement.
 */
import type { ClientStatement, ClientsSetup } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import type { MoneyFormProps } from './client-money-dialog.tsx';
import { IssueForm } from './issue-form.tsx';
import { OpeningForm } from './opening-form.tsx';
import { PatientPaymentForm } from './payment-form.tsx';

export type ClientDialogKind = 'payment' | 'opening' | 'statement';

type ClientDialogProps = Omit<MoneyFormProps, 'onDone'> & {
  kind: ClientDialogKind;
  api: Bridge;
  modes: ClientsSetup['paymentModes'];
  months: readonly { value: string; label: string }[];
  onRecorded: () => void;
  onIssued: (statement: ClientStatement) => void;
};

export function ClientDialog({ kind, modes, months, onRecorded, onIssued, ...form }: ClientDialogProps) {
  switch (kind) {
    case 'payment':
      return <PatientPaymentForm {...form} modes={modes} onDone={onRecorded} />;
    case 'opening':
      return <OpeningForm {...form} onDone={onRecorded} />;
    case 'statement':
      return <IssueForm {...form} months={months} onDone={onIssued} />;
  }
}
