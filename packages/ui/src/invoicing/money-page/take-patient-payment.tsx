import type { Bridge } from '@orvane/requests';
import { FormDialog, Notice, TextField } from '@orvane/ui-kit';
import { useEffect, useEffectEvent, useState } from 'react';
import { useDraft } from '../../saving/use-draft.ts';
import { formatRupees, parseRupees, rupeesInput } from '../../words/money-text.ts';
import { defaultMode } from '../payment-modes.ts';
import { REPLACED_BY_TYPING_PROPS } from '../replaced-by-typing.ts';
import { AMOUNT_PROBLEM, ModeField, type TypedMoneyProps, useSendIfBalanceUnchanged } from './typed-money.tsx';

type TakePatientPaymentProps = TypedMoneyProps & { api: Pick<Bridge, 'takePatientPayment'> };

/** The dialog for taking a payment. It starts with the whole balance in the usual payment mode, so that Enter is enough. */
export function TakePatientPayment(props: TakePatientPaymentProps) {
  const { api, patientInvoiceId, setup, onDraft, onClose } = props;
  const { state, problem, setProblem, tellOfChange, send } = useSendIfBalanceUnchanged(props);
  const { balanceDuePaise } = state;
  const [startMode] = useState(() => defaultMode(setup));
  const [mode, setMode] = useState(startMode);
  const [typed, setTyped] = useState<string | null>(null);
  const due = rupeesInput(balanceDuePaise);
  const amount = typed ?? due;
  useDraft(onDraft, amount !== due || mode !== startMode);

  const paise = parseRupees(amount);
  const isTooMuch = paise !== null && paise > balanceDuePaise;
  const readAgain = useEffectEvent(tellOfChange);
  useEffect(() => {
    // The amount due rises if a discount is refused, and this screen may not know that yet. So the invoice is reloaded if the
    // user types more than the amount due.
    if (isTooMuch) readAgain().catch(() => {});
  }, [isTooMuch]);

  async function take() {
    if (!paise) return setProblem(AMOUNT_PROBLEM);
    await send(() => api.takePatientPayment(patientInvoiceId, mode, paise));
  }

  return (
    <FormDialog
      open
      title="Take payment"
      confirmLabel="Take payment"
      problem={problem}
      canConfirm={!isTooMuch}
      onConfirm={take}
      onCancel={onClose}
    >
      <ModeField label="Pay by" setup={setup} mode={mode} onChange={setMode} />
      <TextField
        label="Amount to take"
        inputMode="decimal"
        value={amount}
        data-autofocus=""
        onChange={event => setTyped(event.target.value)}
        {...REPLACED_BY_TYPING_PROPS}
      />
      {isTooMuch && (
        <Notice tone="problem">More than the balance due of {formatRupees(balanceDuePaise)}. Lower the amount.</Notice>
      )}
    </FormDialog>
  );
}
