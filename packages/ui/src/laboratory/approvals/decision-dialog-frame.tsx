import { Button, Dialog, FormFoot, Notice } from '@orvane/ui-kit';
import { type ReactNode, type SubmitEvent, useEffect, useRef } from 'react';

type DecisionDialogProps = {
  title: string;
  confirmLabel: string;
  busyLabel?: string;
  busy: boolean;
  problem: string | null;
  onConfirm: (event: SubmitEvent) => void;
  onCancel: () => void;
  /**
   * The content of the dialog. The field for the password or the note must come last, because error messages appear just below
   * the content.
   */
  children: ReactNode;
};

/**
 * The dialog for approving tests or sending one back. It can't be closed while the request runs, because the request can't be
 * cancelled.
 */
export function DecisionDialogFrame(props: DecisionDialogProps) {
  const { title, confirmLabel, busyLabel, busy, problem, onConfirm, onCancel, children } = props;
  // After an error the focus returns to the text field, even if the user confirmed with the button.
  const form = useRef<HTMLFormElement>(null);
  useEffect(() => {
    if (!busy && problem !== null) form.current?.querySelector('input')?.focus();
  }, [busy, problem]);
  return (
    <Dialog open title={title} onClose={onCancel} busy={busy}>
      <form ref={form} className="grid gap-4" onSubmit={onConfirm}>
        {children}
        {problem && <Notice tone="problem">{problem}</Notice>}
        <FormFoot>
          <Button size="sm" type="submit" variant="primary" busy={busy} {...(busyLabel && { busyLabel })}>
            {confirmLabel}
          </Button>
          <Button size="sm" disabled={busy} onClick={onCancel}>
            Cancel
          </Button>
        </FormFoot>
      </form>
    </Dialog>
  );
}
