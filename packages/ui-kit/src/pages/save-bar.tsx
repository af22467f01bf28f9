import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from '../buttons/button.tsx';
import { useOnDialogOpened } from '../dialogs/dialog-opening.ts';
import { Notice } from '../notices/notice.tsx';
import { isFocusLost } from '../presses/focus-lost.ts';

export type SaveBarProps = {
  busy: boolean;
  dirty: boolean;
  isNew: boolean;
  /**
   * Called by the Save button. Without `onSave`, the button submits the form that contains it, or the form with the id `form`.
   */
  onSave?: () => void;
  /** The id of the form that the Save button submits. Only needed if the bar is outside that form. */
  form?: string;
  /** Adds a Cancel button while a new record is being made. */
  onCancel?: () => void;
  /** Called by the "Discard changes" button, which appears only if `onDiscard` is given and the record isn't new. */
  onDiscard?: () => void;
  disabled?: boolean;
  problem?: ReactNode;
  /** A message about missing information, which doesn't prevent saving. */
  lack?: ReactNode;
  /** Shown above the buttons, where it is visible even if the form is longer than the pane. */
  children?: ReactNode;
  /** True if the last save succeeded and nothing was typed since. */
  isSaved?: boolean;
};

/**
 * The bar with the Save button, which stays visible at the bottom of the scrolling pane. The pane needs `scroll-padding-bottom`,
 * so that the bar doesn't cover the focused field. The bar is drawn over the pane's `padding-bottom`. If the pane has no such
 * padding, set the CSS variable `--pane-foot` to 0px.
 */
export function SaveBar(props: SaveBarProps) {
  const { busy, dirty, isNew, onSave, form, onCancel, onDiscard, disabled = false, problem = null, isSaved = false } = props;
  const nothingToSave = !isNew && !dirty;
  const bar = useRef<HTMLDivElement>(null);
  const save = useRef<HTMLButtonElement>(null);
  const wasBusy = useRef(busy);
  const [isHeard, setHeard] = useState(false);
  // The text "Saved." is removed when a dialog opens. Otherwise screen readers would announce it again when the dialog closes.
  const [isOver, setOver] = useState(false);
  useOnDialogOpened(() => setOver(true));
  // The pressed button is disabled while its work runs, and loses the focus. After an error it gets the focus back, so that Enter
  // tries again.
  useEffect(() => {
    const hasEnded = wasBusy.current && !busy;
    wasBusy.current = busy;
    if (hasEnded) setOver(false);
    setHeard(before => !busy && !dirty && !problem && (before || hasEnded));
    if (busy || !isFocusLost()) return;
    if (problem) save.current?.focus();
    else if (hasEnded) bar.current?.focus({ preventScroll: true });
  }, [problem, busy, dirty]);
  return (
    <div
      ref={bar}
      role="group"
      aria-label="Save"
      tabIndex={-1}
      data-save-bar=""
      className="sticky bottom-(--pane-foot,-0.75rem) z-2 -mx-3 mt-auto -mb-3 grid gap-2 border-t bg-(--pane-ground,var(--color-sheet)) px-3 py-3 outline-none **:-scroll-mb-24"
    >
      {problem && <Notice tone="problem">{problem}</Notice>}
      {props.children}
      {props.lack && <p className="text-small font-semibold text-warn">{props.lack}</p>}
      <div className="flex gap-2">
        <Button
          ref={save}
          variant="primary"
          type={onSave ? 'button' : 'submit'}
          form={form}
          busy={busy}
          disabled={disabled || nothingToSave}
          onClick={onSave}
        >
          Save
        </Button>
        {isNew && onCancel && <Button onClick={onCancel}>Cancel</Button>}
        {!isNew && onDiscard && (
          <Button
            disabled={busy || !dirty}
            onClick={() => {
              // Discarding disables the Save button and this button, and a disabled button loses the focus. So the focus moves to
              // the save bar first.
              bar.current?.focus({ preventScroll: true });
              onDiscard();
            }}
          >
            Discard changes
          </Button>
        )}
        {/* Screen readers announce "Saved." even if it isn't shown. This element is always on the page, because the first text
            of a new element isn't announced. */}
        <p role="status" className={isSaved ? 'self-center text-small font-semibold' : 'sr-only'}>
          {(isSaved || isHeard) && !isOver && 'Saved.'}
        </p>
      </div>
    </div>
  );
}
