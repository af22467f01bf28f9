import type { Bridge } from '@orvane/requests';
import { Button, Dialog, FormFoot, Notice, PasswordField } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { useAttempt } from '../saving/use-attempt.ts';

type ConfirmDialogProps = {
  open: boolean;
  api: Pick<Bridge, 'confirmSensitive'>;
  /** The action to confirm, such as "Cancel invoice R1-081126-1432-007". */
  title: string;
  /** Tells the user what to enter, and why. */
  message: string;
  /**
   * Called with true once the user has entered the right password or PIN, or with false if the user cancels. The caller must then
   * close the dialog.
   */
  onResult: (confirmed: boolean) => void;
};

/** Asks for the user's password or PIN before a sensitive action. */
export function ConfirmDialog({ open, ...rest }: ConfirmDialogProps) {
  // `Confirmation` is removed when the dialog closes. So the next dialog starts empty, and a password check that is still running
  // can't affect it.
  return open && <Confirmation {...rest} />;
}

function Confirmation({ api, title, message, onResult }: Omit<ConfirmDialogProps, 'open'>) {
  const [secret, setSecret] = useState('');
  const [isWrong, setWrong] = useState(false);
  const { submit, busy, problem } = useAttempt();
  const isOver = useRef(false);
  useEffect(() => {
    isOver.current = false;
    return () => {
      isOver.current = true;
    };
  }, []);

  function answer(confirmed: boolean) {
    if (isOver.current) return;
    isOver.current = true;
    onResult(confirmed);
  }
  async function check() {
    setWrong(false);
    const isRight = await api.confirmSensitive(secret);
    setSecret('');
    if (isRight) answer(true);
    else setWrong(true);
  }

  const box = useRef<HTMLInputElement>(null);
  // Moves the focus back to the text box, so that the user can try again.
  const refused = isWrong || problem !== null;
  useEffect(() => {
    if (refused) box.current?.focus();
  }, [refused]);

  return (
    <Dialog open title={title} onClose={() => answer(false)}>
      <form className="grid gap-4" onSubmit={event => submit(event, check, () => setSecret(''))}>
        <p>{message}</p>
        <PasswordField
          ref={box}
          label="Password or PIN"
          value={secret}
          required
          data-autofocus=""
          onChange={event => setSecret(event.target.value)}
        />
        {refused && <Notice tone="problem">{problem ?? 'That is not right. If it was your PIN, try your password.'}</Notice>}
        <FormFoot>
          <Button size="sm" type="submit" variant="primary" busy={busy} busyLabel="Checking…">
            Confirm
          </Button>
          <Button size="sm" onClick={() => answer(false)}>
            Cancel
          </Button>
        </FormFoot>
      </form>
    </Dialog>
  );
}
