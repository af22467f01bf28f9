/*
 * Shows the refund dialog for an invoice and sends the refund. The amount in the box is parsed to
 * paise on each render, and that number drives both notices and the limit check. Going over the
 * user's limit blocks confirming, while going over the refund due only warns. On confirm, the
 * amount and then the reason are checked before the shared hook compares the balance and sends.
 */
import { REASON_MAX } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { FormDialog, Notice, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useDraft } from '../../saving/use-draft.ts';
import { formatRupees, parseRupees, rupeesInput } from '../../words/money-text.ts';
import { defaultMode } from '../payment-modes.ts';
import { REPLACED_BY_TYPING_PROPS } from '../replaced-by-typing.ts';
import { AMOUNT_PROBLEM, ModeField, type TypedMoneyProps, useSendIfBalanceUnchanged } from './typed-money.tsx';

type PatientRefundProps = TypedMoneyProps & {
  api: Pick<Bridge, 'givePatientRefund'>;
  /** The highest amount of a single refund that the user may give, or null for no limit. */
  limitPaise: number | null;
};

export function PatientRefund(props: PatientRefundProps) {
  const { api, patientInvoiceId, setup, limitPaise, onDraft, onClose } = props;
  const { state, problem, setProblem, send } = useSendIfBalanceUnchanged(props);
  const { refundDuePaise } = state;
  const [mode, setMode] = useState(() => defaultMode(setup));
  const [typed, setTyped] = useState<string | null>(null);
  const [reason, setReason] = useState('');
  // Null means the user hasn't typed yet, so the box follows the refund due, also after a changed
  // balance is loaded. An emptied box is '' and stays empty, because ?? replaces only null or
  // undefined.
  const amount = typed ?? (refundDuePaise > 0 ? rupeesInput(refundDuePaise) : '');
  const given = reason.trim();
  // Only a reason counts as unsaved typing; a changed amount alone doesn't.
  useDraft(onDraft, given !== '');

  const paise = parseRupees(amount);
  // The limit itself is allowed: with a limit of 50000 paise, 50000 passes and 50001 disables the
  // confirm button.
  const isOverLimit = limitPaise !== null && paise !== null && paise > limitPaise;

  async function refund() {
    // Catches both null, for text that gives no amount, and 0.
    if (!paise) return setProblem(AMOUNT_PROBLEM);
    if (given === '') return setProblem('Give the reason for the refund.');
    await send(() => api.givePatientRefund(patientInvoiceId, mode, paise, given));
  }

  return (
    <FormDialog
      open
      title="Refund"
      confirmLabel="Refund"
      problem={problem}
      canConfirm={!isOverLimit}
      onConfirm={refund}
      onCancel={onClose}
    >
      <ModeField label="Refund by" setup={setup} mode={mode} onChange={setMode} />
      <TextField
        label="Amount to refund"
        required
        inputMode="decimal"
        value={amount}
        data-autofocus={refundDuePaise > 0 ? undefined : ''}
        onChange={event => setTyped(event.target.value)}
        {...REPLACED_BY_TYPING_PROPS}
      />
      {isOverLimit && <Notice tone="problem">An admin can refund this. Your limit is {formatRupees(limitPaise)}.</Notice>}
      {paise !== null && paise > refundDuePaise && (
        <Notice tone="problem">
          This is more than the refund due. The patient will not be asked to pay this money again. If a payment was typed wrongly
          and no sample is taken yet, cancel the invoice and make a new one.
        </Notice>
      )}
      <div className="grid gap-1.5">
        <TextField
          label="Reason"
          required
          value={reason}
          maxLength={REASON_MAX}
          data-autofocus={refundDuePaise > 0 ? '' : undefined}
          onChange={event => setReason(event.target.value)}
        />
        <p className="text-small text-muted">Printed on the patient’s invoice</p>
      </div>
    </FormDialog>
  );
}
