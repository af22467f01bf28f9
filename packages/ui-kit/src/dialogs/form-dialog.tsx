import { type FormEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from '../buttons/button.tsx';
import { Notice } from '../notices/notice.tsx';
import { Dialog, type DialogProps } from './dialog.tsx';
import { FormFoot } from './form-foot.tsx';
import { keyHint } from './key-hint.ts';
import { sendByEnter } from './send-by-enter.ts';

export type FormDialogProps = {
  open: boolean;
  /** Names the action. */
  title: string;
  confirmLabel: string;
  /** The dialog waits for it to end; it reports its own failures through `problem`. */
  onConfirm: (form: HTMLFormElement) => unknown;
  onCancel: () => void;
  busy?: boolean;
  problem?: ReactNode;
  width?: DialogProps['width'];
  canConfirm?: boolean;
  children: ReactNode;
};

/** A dialog that holds one form for one action. The screen checks what is typed, and closes it once the action has succeeded. */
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
  // The mark itself: a second Enter can come before anything is drawn again. The state only draws it.
  const confirming = useRef(false);
  const [shownConfirming, showConfirming] = useState(false);
  const locked = busy || shownConfirming;

  // Sent by Enter from the top of a long form, it would be refused out of sight.
  const foot = useRef<HTMLDivElement>(null);
  const isRefused = Boolean(problem) && !locked;
  useEffect(() => {
    if (isRefused) foot.current?.scrollIntoView({ block: 'nearest' });
  }, [isRefused]);

  async function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    // The form around the screen that opened the dialog would take it for its own.
    event.stopPropagation();
    const form = event.currentTarget;
    if (confirming.current || busy || !canConfirm) return;
    confirming.current = true;
    showConfirming(true);
    try {
      await onConfirm(form);
    } finally {
      confirming.current = false;
      showConfirming(false);
    }
    // Still there, it was refused: the cursor goes on where something is missing.
    firstMissing(form)?.focus();
  }

  return (
    <Dialog open={open} title={title} onClose={onCancel} width={width} busy={locked}>
      <form noValidate onSubmit={submit} onKeyDown={sendByEnter} className="grid gap-4">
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
