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
import { useIgnorePressesWhile } from '../presses/busy.ts';
import { isFocusLost } from '../presses/focus-lost.ts';
import { classes } from '../theme/classes.ts';
import { notifyDialogOpened } from './dialog-opening.ts';
import { topDialog } from './top-dialog.ts';

const WIDTHS = { sm: 'max-w-110', md: 'max-w-160', lg: 'max-w-220' };

export type DialogProps = {
  open: boolean;
  title: string;
  onClose: () => void;
  width?: keyof typeof WIDTHS;
  /** False removes the ✕ button and makes Esc do nothing. */
  dismissible?: boolean;
  /** True while the dialog waits for a response. It then can't be closed, and ignores keys and clicks. */
  busy?: boolean;
  /**
   * The dialog's content. It is unmounted on closing, so typed text is lost. When the dialog opens, an element with
   * `data-autofocus` gets the focus.
   */
  children: ReactNode;
};

const HoldOpen = createContext<(isHeld: boolean) => void>(() => {});

/** Prevents the user from closing or using the surrounding dialog while `isHeld` is true, for example during a request. */
export function useKeepDialogOpen(isHeld: boolean): void {
  const hold = useContext(HoldOpen);
  useLayoutEffect(() => {
    hold(isHeld);
    return () => hold(false);
  }, [hold, isHeld]);
}

/**
 * Keeps the top edge of a dialog in place after the first key press or click in it. If an error message makes the dialog longer,
 * the fields then don't move. The dialog moves up only if it would not fit the window.
 */
function holdTop({ currentTarget: dialog }: SyntheticEvent<HTMLElement>): void {
  if (dialog.style.marginTop) return;
  const { top } = dialog.getBoundingClientRect();
  dialog.style.marginTop = `${top}px`;
  dialog.style.translate = `0 min(0px, 100dvh - 1rem - ${top}px - 100%)`;
}

export function Dialog({ open, ...rest }: DialogProps) {
  // A portal to the end of the page, so that the dialog inherits no styles and its form is not nested in another form.
  return open ? createPortal(<OpenDialog {...rest} />, document.body) : null;
}

function OpenDialog({ title, onClose, width = 'sm', busy = false, children, ...rest }: Omit<DialogProps, 'open'>) {
  const [isHeld, hold] = useState(false);
  const isWaiting = busy || isHeld;
  const dismissible = (rest.dismissible ?? true) && !isWaiting;
  const dialog = useRef<HTMLDialogElement>(null);
  useIgnorePressesWhile(isWaiting, dialog);
  const titleId = useId();
  // The focused element is read during the first render, because a control with `autoFocus` takes the focus as soon as it is
  // mounted.
  const [opener] = useState(() => document.activeElement);

  useLayoutEffect(() => {
    const shown = dialog.current;
    const focused = document.activeElement;
    // `showModal` focuses the element with the attribute `autofocus`, which React's `autoFocus` doesn't set.
    if (shown?.contains(focused)) focused?.setAttribute('autofocus', '');
    shown?.showModal();
    notifyDialogOpened();
    shown?.querySelector<HTMLElement>('[data-autofocus]')?.focus();
    return () => {
      shown?.close();
      if (!(opener instanceof HTMLElement)) return;
      // The browser has already returned the focus to `opener`. But if `opener` is a text field, the browser ignores typed text
      // until the field is focused again.
      opener.blur();
      opener.focus({ preventScroll: true });
    };
  }, [opener]);

  // A pressed button is disabled while its work runs, and loses the focus. After an error the focus returns to it, so that Enter
  // tries again.
  const lastFocused = useRef<HTMLElement>(null);
  useEffect(() => {
    if (isFocusLost() && topDialog() === dialog.current) lastFocused.current?.focus();
  });

  // The browser closes a dialog on a second Esc, even if the dialog's `cancel` event is prevented. Preventing the `keydown` event
  // stops this.
  function takeEscape(event: KeyboardEvent | ReactKeyboardEvent) {
    const { isComposing } = 'nativeEvent' in event ? event.nativeEvent : event;
    if (event.key !== 'Escape' || isComposing || event.defaultPrevented || topDialog() !== dialog.current) return;
    event.preventDefault();
    if (dismissible) onClose();
  }

  // If the focused control becomes disabled, the focus moves to the page's body. Esc then has to be caught on the window.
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
      // If a control loses the focus because it was disabled, it gets the focus back later. If the control is still enabled, the
      // user has left it on purpose, so the focus doesn't return to it.
      onBlur={({ target }) => {
        if (!target.matches(':disabled')) lastFocused.current = null;
      }}
      // Esc is marked as handled here, before the screen around the dialog receives the event.
      onKeyDown={takeEscape}
      className={classes(
        // Before `showModal` is called, a dialog normally has `display: none`. `block` lets a control with `autoFocus` get the
        // focus even then.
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
