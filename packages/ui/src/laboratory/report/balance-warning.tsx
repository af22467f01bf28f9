import { REASON_MAX } from '@orvane/domain';
import {
  Button,
  FormFoot,
  ignorePressAndTypingUntilNoticeClosed,
  keyHint,
  letterOf,
  READS_MS,
  Surface,
  TextField,
} from '@orvane/ui-kit';
import { type KeyboardEvent, type SubmitEvent, useState } from 'react';
import { KeyCap } from '../../keys/key-cap.tsx';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { formatRupees } from '../../words/money-text.ts';

type BalanceWarningProps = {
  balanceDuePaise: number;
  /** The part of the balance that can't be paid yet, because it is a discount that awaits approval. */
  waitingDiscountPaise: number;
  /** The words for the invoice in the warning: "this invoice", or its number if the screen shows another invoice. */
  on: string;
  /** The words for the action that the user has started, such as "print the report". */
  what: string;
  onTakePatientPayment?: (() => void) | undefined;
  /** Called with the typed reason, without spaces around it. */
  onGoAhead: (reason: string) => void;
  onCancel: () => void;
  onDraft?: ReportDraft;
};

const reportToNobody: ReportDraft = () => {};

/**
 * Warns the user before a report is given to a patient who hasn't paid in full, or whose discount awaits approval. To continue
 * anyway, the user must give a reason.
 */
export function BalanceWarning(props: BalanceWarningProps) {
  const { balanceDuePaise, waitingDiscountPaise, on, what, onGoAhead, onCancel, onDraft = reportToNobody } = props;
  const payablePaise = balanceDuePaise - waitingDiscountPaise;
  const onTakePatientPayment = payablePaise > 0 ? props.onTakePatientPayment : undefined;
  const remedy =
    waitingDiscountPaise === 0
      ? 'Take the payment first'
      : `${payablePaise > 0 ? 'Take the payment and wait' : 'Wait'} for the approval`;
  const [isGoing, setGoing] = useState(false);
  const [typed, setTyped] = useState('');
  const reason = typed.trim();
  useDraft(onDraft, reason !== '');
  /** Until this time, in ms since the page was loaded, Enter presses no button: the user may not have seen the question yet. */
  const [unseenUntil, setUnseenUntil] = useState(() => performance.now() + READS_MS);

  function goAhead(event: SubmitEvent) {
    event.preventDefault();
    if (reason !== '') onGoAhead(reason);
  }

  function takeKey(event: KeyboardEvent) {
    if (event.ctrlKey || event.metaKey || event.altKey || event.nativeEvent.isComposing) return;
    const key = letterOf(event) ?? event.key;
    if (key === 'Escape') {
      event.preventDefault();
      event.stopPropagation();
      onCancel();
    } else if (event.target instanceof HTMLInputElement) {
      return;
    } else if (key === 'Enter' && !isGoing && event.timeStamp < unseenUntil) {
      // The user probably meant the print dialog, which opens instead of this question if nothing is owed.
      ignorePressAndTypingUntilNoticeClosed(event.nativeEvent);
      // Once the user has closed the notice, they have seen the question.
      setUnseenUntil(0);
    } else if (key === 'p' && onTakePatientPayment) {
      event.preventDefault();
      onTakePatientPayment();
    } else if (key === 'g') {
      event.preventDefault();
      setGoing(true);
    }
  }

  const cancel = (
    <Button size="sm" onClick={onCancel}>
      {keyHint('Cancel', 'Esc')}
    </Button>
  );
  return (
    <Surface
      role="dialog"
      aria-label={payablePaise > 0 ? 'Balance due' : 'Discount not approved yet'}
      tabIndex={-1}
      data-question=""
      onKeyDown={takeKey}
      className="grid gap-3 p-4 outline-none"
    >
      {payablePaise > 0 && (
        <p className="font-bold">
          {formatRupees(payablePaise)} is due on {on}.
        </p>
      )}
      {waitingDiscountPaise > 0 && (
        <p className="font-bold">
          A discount of {formatRupees(waitingDiscountPaise)} on {on} still waits for approval.
        </p>
      )}
      <p>
        {remedy}, or give a reason to {what} anyway. The reason is recorded.
      </p>
      {isGoing ? (
        <form onSubmit={goAhead} className="grid gap-3">
          <TextField
            label="Reason to go ahead"
            maxLength={REASON_MAX}
            autoFocus
            value={typed}
            onChange={event => setTyped(event.target.value)}
          />
          <FormFoot>
            <Button size="sm" type="submit" variant="primary" disabled={reason === ''}>
              Go ahead
            </Button>
            {cancel}
          </FormFoot>
        </form>
      ) : (
        <FormFoot>
          {onTakePatientPayment && (
            <Button size="sm" variant="primary" autoFocus onClick={onTakePatientPayment}>
              <KeyCap>P</KeyCap> Take payment
            </Button>
          )}
          <Button size="sm" autoFocus={!onTakePatientPayment} onClick={() => setGoing(true)}>
            <KeyCap>G</KeyCap> Go ahead with a reason
          </Button>
          {cancel}
        </FormFoot>
      )}
    </Surface>
  );
}
