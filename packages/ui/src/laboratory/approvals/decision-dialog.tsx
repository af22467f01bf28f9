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
  /** The last thing in it is the field to type in. */
  children: ReactNode;
};

/** Asks for what a decision needs. Once it runs it can't be called back, so nothing looks as if it could. */
export function DecisionDialog(props: DecisionDialogProps) {
  const { title, confirmLabel, busyLabel, busy, problem, onConfirm, onCancel, children } = props;
  // Back into the field after a refusal, wherever the decision was confirmed.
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
