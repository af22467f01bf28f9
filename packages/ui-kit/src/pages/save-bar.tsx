import { type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import { Button } from '../buttons/button.tsx';
import { useDialogOpening } from '../dialogs/dialog-opening.ts';
import { Notice } from '../notices/notice.tsx';
import { isFocusLost } from '../presses/focus-lost.ts';
import { Unopened } from './unopened.ts';

export type SaveBarProps = {
  busy: boolean;
  dirty: boolean;
  isNew: boolean;
  /** Without it, Save submits the form that the bar stands in, or that `form` names. */
  onSave?: () => void;
  /** The id of a form that the bar stands outside of: Enter in its fields saves too. */
  form?: string;
  /** For a new item. */
  onCancel?: () => void;
  /** For a saved item. */
  onDiscard?: () => void;
  disabled?: boolean;
  problem?: ReactNode;
  /** What the record still lacks; it stops no save. */
  lack?: ReactNode;
  /** The last save went through and nothing was typed since. */
  isSaved?: boolean;
};

/**
 * A form's last line, pinned to the foot of the pane while the form moves under it. What sticks measures from inside the padding
 * of what scrolls: where that has none, `--pane-foot` says so. What scrolls also keeps a field with the keyboard clear of the bar,
 * which itself is always in view, and moves nothing as it takes the keyboard.
 */
export function SaveBar(props: SaveBarProps) {
  const { busy, dirty, isNew, onSave, form, onCancel, onDiscard, disabled = false, problem = null, isSaved = false } = props;
  const nothingToSave = !isNew && !dirty;
  const name = useContext(Unopened);
  const unopened = name !== null && !nothingToSave && `${name} was not opened.`;
  const bar = useRef<HTMLDivElement>(null);
  const save = useRef<HTMLButtonElement>(null);
  const wasBusy = useRef(busy);
  const [isHeard, setHeard] = useState(false);
  // Said while a dialog is open, it would be heard again as that closes.
  const [isOver, setOver] = useState(false);
  useDialogOpening(() => setOver(true));
  // Pressed, it went off while its work ran, and dropped the focus: after a refusal Enter must work.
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
      {(problem || unopened) && (
        <Notice tone="problem">
          {problem} {unopened}
        </Notice>
      )}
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
              // Both buttons go off with the typing, and would take the keyboard along.
              bar.current?.focus({ preventScroll: true });
              onDiscard();
            }}
          >
            Discard changes
          </Button>
        )}
        {/* Where it isn't seen it is still heard; it stands there from the start, or its first words would go unheard. */}
        <p role="status" className={isSaved ? 'self-center text-small font-semibold' : 'sr-only'}>
          {(isSaved || isHeard) && !isOver && 'Saved.'}
        </p>
      </div>
    </div>
  );
}
