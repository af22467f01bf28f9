import { type ReactNode, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';

/** The smallest distance between a hint's text and the window's edges, in px. */
export const EDGE = 8;
const GAP = 6;

/** Whether the hint is open, and if so, what opened it. This determines what closes it. */
type Held = 'closed' | 'hover' | 'focus' | 'tap';

export type HintProps = { /** The name of the explained field or action. */ label: string; children: ReactNode };

/** An ⓘ button that shows an explanation. Warnings and error messages don't belong in it, since they must be visible at once. */
export function Hint({ label, children }: HintProps) {
  const [held, setHeld] = useState<Held>('closed');
  const button = useRef<HTMLButtonElement>(null);
  const tip = useRef<HTMLSpanElement>(null);
  const tipId = useId();
  const open = held !== 'closed';

  // `held` changes if the user first hovers over the button and then clicks it. The hint is then positioned again, because the
  // button may have moved.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useLayoutEffect(() => {
    if (open && button.current && tip.current) place(tip.current, button.current.getBoundingClientRect());
  }, [held]);

  useEffect(() => {
    if (!open) return;
    const close = () => setHeld('closed');
    window.addEventListener('scroll', close, true);
    return () => window.removeEventListener('scroll', close, true);
  }, [open]);

  return (
    <span className="inline-flex align-middle">
      <button
        ref={button}
        type="button"
        aria-label={`About ${label}`}
        aria-expanded={open}
        aria-describedby={open ? tipId : undefined}
        onPointerEnter={() => setHeld(now => (now === 'closed' ? 'hover' : now))}
        onPointerLeave={() => setHeld(now => (now === 'hover' ? 'closed' : now))}
        onFocus={() => setHeld(now => (now === 'closed' ? 'focus' : now))}
        onBlur={() => setHeld('closed')}
        onClick={() => setHeld(now => (now === 'tap' ? 'closed' : 'tap'))}
        onKeyDown={event => {
          if (event.key !== 'Escape' || !open) return;
          event.preventDefault();
          setHeld('closed');
        }}
        className="relative grid size-4 place-items-center rounded-full border border-edge text-muted before:absolute before:-inset-1.25 hover:border-accent hover:text-accent aria-expanded:border-accent aria-expanded:text-accent"
      >
        <span aria-hidden="true" className="font-title text-tiny leading-none font-bold">
          i
        </span>
      </button>
      {open && (
        <span
          ref={tip}
          id={tipId}
          role="tooltip"
          popover="manual"
          className="fixed m-0 w-max max-w-[min(288px,calc(100vw-16px))] rounded-field border border-edge bg-paper px-3 py-2 text-start font-sans text-small font-normal tracking-normal wrap-anywhere whitespace-normal text-ink normal-case shadow-over"
        >
          {children}
        </span>
      )}
    </span>
  );
}

/**
 * Places the tooltip under the button, or above it if there is no room below. The tooltip is shown first, because only then can
 * it be measured.
 */
function place(tip: HTMLElement, button: DOMRect) {
  tip.togglePopover(true);
  const { width, height } = tip.getBoundingClientRect();
  const below = button.bottom + GAP;
  const fits = below + height <= window.innerHeight - EDGE;
  tip.style.left = `${Math.max(EDGE, Math.min(button.left, window.innerWidth - EDGE - width))}px`;
  tip.style.top = `${fits ? below : Math.max(EDGE, button.top - GAP - height)}px`;
}
