import { type FormEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from '../buttons/button.tsx';
import { Notice } from '../notices/notice.tsx';
import { Dialog, type DialogProps } from './dialog.tsx';
import { FormFoot } from './form-foot.tsx';
import { keyHint } from './key-hint.ts';
import { submitOnEnter } from './submit-on-enter.ts';

export type FormDialogProps = {
  open: boolean;
  /** The name of the action, such as "Take payment". */
  title: string;
  confirmLabel: string;
  /** Runs the action. The dialog can't be closed until the returned promise settles. Show errors through `problem`. */
  onConfirm: () => unknown;
  onCancel: () => void;
  busy?: boolean;
  problem?: ReactNode;
  width?: DialogProps['width'];
  canConfirm?: boolean;
  children: ReactNode;
};

/** A dialog with one form for one action. The caller checks the input, and closes the dialog after success. */
export function FormDialog({
  open,
  title,
  confirmLabel,
  onConfirm,
  onCancel,
  busy = false,
  problem = null,
  width,
  canConfirm = true,
  children,
}: FormDialogProps) {
  // A ref, because a second Enter can come before the next render. The state `shownConfirming` only updates the display.
  const confirming = useRef(false);
  const [shownConfirming, showConfirming] = useState(false);
  const locked = busy || shownConfirming;

  // Scrolls to the error message at the end of the form. In a long form, the user wouldn't see it otherwise.
  const foot = useRef<HTMLDivElement>(null);
  const isRefused = Boolean(problem) && !locked;
  useEffect(() => {
    if (isRefused) foot.current?.scrollIntoView({ block: 'nearest' });
  }, [isRefused]);

  async function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    // React also passes this event to the form behind the dialog. That form must not be submitted too.
    event.stopPropagation();
    const form = event.currentTarget;
    if (confirming.current || busy || !canConfirm) return;
    confirming.current = true;
    showConfirming(true);
    try {
      await onConfirm();
    } finally {
      confirming.current = false;
      showConfirming(false);
    }
    // If the action failed, the first empty required field gets the focus. If the action succeeded, the caller closes the dialog,
    // and the focus doesn't matter.
    firstMissing(form)?.focus();
  }

  return (
    <Dialog open={open} title={title} onClose={onCancel} width={width} busy={locked}>
      <form noValidate onSubmit={submit} onKeyDown={submitOnEnter} className="grid gap-4">
        {children}
        <div ref={foot} className="grid gap-4">
          {problem && <Notice tone="problem">{problem}</Notice>}
          <FormFoot>
            <Button size="sm" type="submit" variant="primary" disabled={locked || !canConfirm}>
              {confirmLabel}
            </Button>
            <Button size="sm" disabled={locked} onClick={onCancel}>
              {keyHint('Cancel', 'Esc')}
            </Button>
          </FormFoot>
        </div>
      </form>
    </Dialog>
  );
}

const firstMissing = (form: HTMLFormElement) =>
  [...form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>(':required, [aria-required=true]')].find(
    ({ value }) => value.trim() === '',
  );
