import { type FormEvent, type KeyboardEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Button } from '../buttons/button.tsx';
import { Notice } from '../notices/notice.tsx';
import { Dialog, type DialogProps } from './dialog.tsx';
import { keyHint } from './key-hint.ts';
import { dropLateEnter } from './late-enter.ts';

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

  // Until it is refused, so that a dialog which closes meanwhile was confirmed.
  const confirmed = useRef(false);
  useEffect(() => {
    if (!locked) confirmed.current = false;
  }, [locked]);
  useLayoutEffect(() => {
    if (!open) return;
    return () => {
      if (confirmed.current) dropLateEnter();
    };
  }, [open]);

  // The pressed button turned off and dropped the focus; after a refusal Enter must work again.
  const confirm = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!locked && document.activeElement === document.body) confirm.current?.focus();
  }, [locked]);

  // Where there is no field to begin in, the dialog gives the focus to its first button, and Enter would cancel.
  const cancel = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    if (open && document.activeElement === cancel.current) confirm.current?.focus();
  }, [open]);

  async function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    // The form around the screen that opened the dialog would take it for its own.
    event.stopPropagation();
    const form = event.currentTarget;
    if (confirming.current || busy || !canConfirm) return;
    confirming.current = true;
    confirmed.current = true;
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
    <Dialog open={open} title={title} onClose={onCancel} width={width} dismissible={!locked}>
      <form noValidate onSubmit={submit} onKeyDown={takeEnter} className="grid gap-4">
        {children}
        {problem && <Notice tone="problem">{problem}</Notice>}
        <div className="flex justify-end gap-2">
          <Button ref={cancel} size="sm" disabled={locked} onClick={onCancel}>
            {keyHint('Cancel', 'Esc')}
          </Button>
          <Button ref={confirm} size="sm" type="submit" variant="primary" disabled={locked || !canConfirm}>
            {confirmLabel}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}

const firstMissing = (form: HTMLFormElement) =>
  [...form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>(':required, [aria-required=true]')].find(
    ({ value }) => value.trim() === '',
  );

/** Enter that ends the composing of a word is no submission; in a choice it is one, though the engine has none there. */
function takeEnter(event: KeyboardEvent<HTMLFormElement>) {
  if (event.key !== 'Enter' || event.defaultPrevented) return;
  if (event.nativeEvent.isComposing) event.preventDefault();
  if (!(event.target instanceof HTMLSelectElement) || event.repeat) return;
  event.preventDefault();
  event.currentTarget.requestSubmit();
}
