import { whatsappNumber } from '@orvane/domain';
import type { SentDocument } from '@orvane/requests';
import { Button, FormFoot, isFocusLost, keyHint, Notice, Surface, TextField } from '@orvane/ui-kit';
import { type KeyboardEvent, type SubmitEvent, useContext, useEffect, useRef, useState } from 'react';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { useAttempt } from '../saving/use-attempt.ts';
import { useDraft } from '../saving/use-draft.ts';
import { GoOnContext } from '../saving/use-leave-after-saves.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { QuestionText } from './question-text.tsx';
import { useEarlyEnterFilter } from './use-early-enter-filter.ts';

export const GO_AHEAD_REASON_TEXT =
  'A balance is due on this invoice, or its discount still waits for approval. Give a reason first.';

const NOT_A_MOBILE = 'Type a 10-digit mobile number, or 91 and the ten digits.';

const PROBLEMS: RefusalWords = {
  INVALID_PHONE: NOT_A_MOBILE,
  FORBIDDEN: 'You don’t have permission to do that. Ask your administrator.',
  GO_AHEAD_REASON_REQUIRED: GO_AHEAD_REASON_TEXT,
  PATIENT_NOT_HELD: 'This patient is not on this computer yet. Wait for the next sync.',
  PDF_UNAVAILABLE: 'PDFs cannot be made on this computer: the app’s PDF files are missing. Reinstall the app.',
  NOTHING_TO_CONFIRM: 'That can no longer be confirmed, so nothing was recorded. Print or send it again.',
  NOT_RELEASED: 'One of those tests is no longer released as it was. Open the report again.',
};

const NUMBER_MAX = 20;

type SendDialogProps = {
  /**
   * The patient's phone number as stored now, not yet in the format for WhatsApp. If it is corrected while the question is open, the
   * new number is used, unless the user has typed another one.
   */
  phone: string | null;
  /** The words for the document in the dialog, such as "the report of R1-001". */
  what: string;
  /**
   * Set if the WhatsApp chat for this document was already opened, but the user hasn't said yet whether the document was sent.
   */
  before?: SentDocument | null;
  /** Opens the WhatsApp chat with this number, which consists of India's country code 91 and ten digits. */
  onSend: (number: string) => Promise<SentDocument>;
  /** Records the document as sent. */
  onSent: (opened: SentDocument) => Promise<unknown>;
  /** Called if the user cancels, or says that the document was not sent. Nothing is recorded. */
  onClose: () => void;
  onDraft?: ReportDraft;
};

const reportToNobody: ReportDraft = () => {};

/**
 * Sends a document through the lab's own WhatsApp. Asks for the number, and then whether the document was sent, because only the
 * user can see that.
 */
export function SendDialog(props: SendDialogProps) {
  const { phone, what, before = null, onSend, onSent, onClose, onDraft = reportToNobody } = props;
  const known = (phone === null ? null : whatsappNumber(phone)) ?? '';
  /** The number that the user has typed. Null as long as the box shows the patient's number. */
  const [typed, setTyped] = useState<string | null>(null);
  const [lastKnown, setLastKnown] = useState(known);
  if (known !== lastKnown) {
    setLastKnown(known);
    // Shows the corrected number if the box is empty or still contains the old number in another format.
    if (typed?.trim() === '' || whatsappNumber(typed ?? '') === lastKnown) setTyped(null);
  }
  const number = typed ?? known;
  const [opened, setOpened] = useState(before);
  const { busy, problem, setProblem, run } = useAttempt(PROBLEMS);
  useDraft(onDraft, opened === null && number !== known);

  // A button loses the focus while it is disabled during a request. Afterwards the focus moves to the box for the phone number
  // or, once WhatsApp is open, to the button "Sent".
  const dialog = useRef<HTMLDivElement>(null);
  const { isWaiting } = useContext(GoOnContext);
  useEffect(() => {
    if (!busy && !isWaiting && isFocusLost()) dialog.current?.querySelector<HTMLElement>('input, button')?.focus();
  }, [busy, isWaiting]);

  function open(event: SubmitEvent) {
    event.preventDefault();
    if (busy) return;
    const to = whatsappNumber(number);
    if (to) run(async () => setOpened(await onSend(to)));
    else setProblem(NOT_A_MOBILE);
  }

  const { dropsEarlyEnter } = useEarlyEnterFilter(opened !== null);
  function takeKey(event: KeyboardEvent) {
    if (dropsEarlyEnter(event)) return;
    if (event.key === 'Escape' && !event.nativeEvent.isComposing) {
      event.preventDefault();
      event.stopPropagation();
      // Esc doesn't close the dialog during a request, such as opening WhatsApp. The dialog must stay open to ask the user
      // afterwards whether the document was sent.
      if (!busy) onClose();
    }
  }

  return (
    <Surface
      ref={dialog}
      role="dialog"
      aria-label="Send on WhatsApp"
      data-question={opened ? '' : undefined}
      tabIndex={-1}
      onKeyDown={takeKey}
      className="grid gap-3 p-4 outline-none"
    >
      <h3 className="font-bold wrap-anywhere">Send {what} on WhatsApp</h3>
      {opened ? (
        <>
          <p className="font-bold">Sent?</p>
          <FormFoot>
            <Button size="sm" variant="primary" disabled={busy} onClick={() => run(() => onSent(opened))}>
              Sent
            </Button>
            <Button size="sm" disabled={busy} onClick={onClose}>
              Not sent
            </Button>
          </FormFoot>
          <QuestionText>
            WhatsApp is open for +{opened.phone} with the message filled in, and the PDF is in the folder that opened. Drag the
            PDF into the chat and press send in WhatsApp.
          </QuestionText>
        </>
      ) : (
        <form onSubmit={open} className="grid gap-3">
          {!known && <p>There is no mobile number for this patient. Type the number to send to.</p>}
          <TextField
            label="WhatsApp number"
            inputMode="tel"
            maxLength={NUMBER_MAX}
            autoFocus
            required
            value={number}
            onChange={({ target: { value } }) => setTyped(value === known ? null : value)}
          />
          <FormFoot>
            <Button size="sm" type="submit" variant="primary" disabled={busy}>
              Open WhatsApp
            </Button>
            <Button size="sm" disabled={busy} onClick={onClose}>
              {keyHint('Cancel', 'Esc')}
            </Button>
          </FormFoot>
        </form>
      )}
      {problem && <Notice tone="problem">{problem}</Notice>}
    </Surface>
  );
}
