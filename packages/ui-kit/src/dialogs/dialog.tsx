import {
  createContext,
  type KeyboardEvent as ReactKeyboardEvent,
  type ReactNode,
  type SyntheticEvent,
  useContext,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { isFocusLost } from '../presses/focus-lost.ts';
import { useHeldPresses } from '../presses/waits.ts';
import { classes } from '../theme/classes.ts';
import { tellDialogOpening } from './dialog-opening.ts';
import { topDialog } from './top-dialog.ts';

const WIDTHS = { sm: 'max-w-110', md: 'max-w-160', lg: 'max-w-220' };

export type DialogProps = {
  open: boolean;
  title: string;
  onClose: () => void;
  width?: keyof typeof WIDTHS;
  /** When false there is no ✕ and Esc does nothing. */
  dismissible?: boolean;
  /** It waits for an answer: it stays until then, and takes no press. */
  busy?: boolean;
  /** Gone once the dialog closes, with all that was typed; a control marked `data-autofocus` takes the focus first. */
  children: ReactNode;
};

const HoldOpen = createContext<(isHeld: boolean) => void>(() => {});

/** For a form that may stand in a dialog: what it has sent can't be called back, so until the answer nothing looks as if it could. */
export function useDialogHeldOpen(isHeld: boolean): void {
  const hold = useContext(HoldOpen);
  useLayoutEffect(() => {
    hold(isHeld);
    return () => hold(false);
  }, [hold, isHeld]);
}

/**
 * From the first press in it on a dialog keeps its top edge, so that a refusal, which makes it longer, moves no field under the
 * hand. It gives way only where it would grow past the foot of the window.
 */
function holdTop({ currentTarget: dialog }: SyntheticEvent<HTMLElement>): void {
  if (dialog.style.marginTop) return;
  const { top } = dialog.getBoundingClientRect();
  dialog.style.marginTop = `${top}px`;
  dialog.style.translate = `0 min(0px, 100dvh - 1rem - ${top}px - 100%)`;
}

/** The one modal of the window. */
export function Dialog({ open, ...rest }: DialogProps) {
  // Drawn at the end of the page, so that it takes no look from the place that opens it and no form stands in a form.
  return open ? createPortal(<OpenDialog {...rest} />, document.body) : null;
}

function OpenDialog({ title, onClose, width = 'sm', busy = false, children, ...rest }: Omit<DialogProps, 'open'>) {
  const [isHeld, hold] = useState(false);
  const isWaiting = busy || isHeld;
  const dismissible = (rest.dismissible ?? true) && !isWaiting;
  const dialog = useRef<HTMLDialogElement>(null);
  useHeldPresses(isWaiting, dialog);
  const titleId = useId();
  // Read before the content is drawn, since a control with `autoFocus` takes the focus as it appears.
  const [opener] = useState(() => document.activeElement);

  useLayoutEffect(() => {
    const shown = dialog.current;
    const focused = document.activeElement;
    // The attribute that the engine looks for as it shows the dialog.
    if (shown?.contains(focused)) focused?.setAttribute('autofocus', '');
    shown?.showModal();
    tellDialogOpening();
    shown?.querySelector<HTMLElement>('[data-autofocus]')?.focus();
    return () => {
      shown?.close();
      if (!(opener instanceof HTMLElement)) return;
      // The engine has given it the keyboard by now, but a field not its cursor: what is typed would go nowhere.
      opener.blur();
      opener.focus({ preventScroll: true });
    };
  }, [opener]);

  // A pressed button turns off while its work runs, and drops the focus. Once it is on again it takes it back: after a refusal
  // Enter must work.
  const lastFocused = useRef<HTMLElement>(null);
  useEffect(() => {
    if (isFocusLost() && topDialog() === dialog.current) lastFocused.current?.focus();
  });

  // The engine closes a modal on a second Esc whatever the page says, so the key is taken before the engine sees it.
  function takeEscape(event: KeyboardEvent | ReactKeyboardEvent) {
    const { isComposing } = 'nativeEvent' in event ? event.nativeEvent : event;
    if (event.key !== 'Escape' || isComposing || event.defaultPrevented || topDialog() !== dialog.current) return;
    event.preventDefault();
    if (dismissible) onClose();
  }

  // A control that turns off leaves the focus on the page behind, and the key with it.
  const takeFromPage = useEffectEvent(takeEscape);
  useEffect(() => {
    window.addEventListener('keydown', takeFromPage);
    return () => window.removeEventListener('keydown', takeFromPage);
  }, []);

  return (
    <dialog
      ref={dialog}
      aria-labelledby={titleId}
      onPointerDownCapture={holdTop}
      onKeyDownCapture={holdTop}
      onFocus={event => {
        lastFocused.current = event.target;
      }}
      // One that is still on was left, to select a text with the pointer or to go on elsewhere.
      onBlur={({ target }) => {
        if (!target.matches(':disabled')) lastFocused.current = null;
      }}
      // Marked as handled before the screen around the dialog hears the key.
      onKeyDown={takeEscape}
      className={classes(
        // Laid out before it is shown, or no control in it could take the focus as it appears.
        'fixed inset-0 m-auto block h-fit max-h-[calc(100dvh-32px)] w-[calc(100vw-32px)] overflow-y-auto rounded-panel border border-edge bg-sheet p-5 text-ink shadow-over backdrop:bg-rail/60',
        WIDTHS[width],
      )}
    >
      <h2 id={titleId} className="mb-4 pr-8 font-title text-title font-bold wrap-anywhere">
        {title}
      </h2>
      <HoldOpen value={hold}>{children}</HoldOpen>
      {dismissible && (
        <button
          type="button"
          aria-label="Close"
          title="Close (Esc)"
          onClick={onClose}
          className="absolute top-4 right-4 grid size-8 place-items-center rounded-field text-muted hover:bg-hover hover:text-ink"
        >
          <span aria-hidden="true">✕</span>
        </button>
      )}
    </dialog>
  );
}
