// The layout of an open invoice: the main content on the left, and a column with the invoice's state and next steps on the right.
import { classes, SECTION_TITLE } from '@orvane/ui-kit';
import { createContext, type ReactNode, type Ref, type RefObject, useContext, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

/** Whether the side column is shown beside the main content. In a narrow pane, the column is below. */
const IsBeside = createContext(true);

/** The minimum width of the pane, in pixels, for showing the side column beside the main content. Tables need more width. */
const ROOM = { table: 768, slim: 560 };

/** Scroll margins that keep a focused field from being hidden behind the patient's name or a message. */
const CLEAR = '[--answer-room:3.5rem] scroll-pt-[calc(var(--pane-head,0px)+var(--answer-room))] scroll-pb-12';

type PaneColumnsProps = {
  children: ReactNode;
  /** The accessible name of the side column, such as "Invoice status". */
  sideLabel?: string;
  side?: ReactNode;
  room?: keyof typeof ROOM;
};

/**
 * Shows the side column beside the main content, or below it in a narrow pane. The buttons in `SideButtons` always stay visible.
 */
export function PaneColumns({ children, sideLabel, side, room = 'table' }: PaneColumnsProps) {
  const [pane, isBeside] = useIsAtLeast(ROOM[room]);
  return (
    <IsBeside value={isBeside}>
      {/* `data-mailbox` makes the surrounding page remove its padding. */}
      <div
        ref={pane}
        data-mailbox=""
        className={classes(
          'flex h-full',
          // A narrow pane scrolls as a whole and has no padding. So `--pane-foot`, the offset of elements that stick to the
          // bottom, is 0.
          isBeside ? 'overflow-hidden' : `flex-col overflow-x-hidden overflow-y-auto [--pane-foot:0px] ${CLEAR}`,
        )}
      >
        <div
          className={classes(
            '@container flex min-w-0 flex-col gap-3',
            isBeside ? `scroll-pane flex-1 ${CLEAR}` : 'flex-[1_0_auto] p-3',
          )}
        >
          {children}
        </div>
        {side && (
          <aside
            aria-label={sideLabel}
            className={isBeside ? 'flex w-2/5 max-w-70 shrink-0 flex-col border-l bg-paper' : 'contents'}
          >
            {side}
          </aside>
        )}
      </div>
    </IsBeside>
  );
}

/** The width of the pane that was shown last. The next pane starts with it, because it is usually as wide. */
let latestWidth = Number.POSITIVE_INFINITY;

function useIsAtLeast(width: number) {
  const element = useRef<HTMLDivElement>(null);
  const [isWide, setWide] = useState(latestWidth >= width);
  useLayoutEffect(() => {
    const shown = element.current;
    if (!shown) return;
    const observer = new ResizeObserver(() => {
      // A hidden pane has the width 0, which would wrongly choose the narrow layout.
      if (shown.clientWidth === 0) return;
      latestWidth = shown.clientWidth;
      // Updates the layout before the browser draws the frame.
      flushSync(() => setWide(latestWidth >= width));
    });
    observer.observe(shown);
    return () => observer.disconnect();
  }, [width]);
  return [element, isWide] as const;
}

/** The padding of the scrolling element, in pixels. */
const PADDING = 12;

/**
 * Measures the height of the invoice's header. The height is used as scroll padding, so that the header doesn't cover a focused
 * field in the form below. Measuring causes a second layout, so this hook is only used while such a form is open.
 */
export function usePaneHeadHeight(): RefObject<HTMLDivElement | null> {
  const isBeside = useContext(IsBeside);
  const head = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { current } = head;
    if (!current) return;
    const pane = current.closest<HTMLElement>('[data-mailbox]');
    const observer = new ResizeObserver(() => {
      // Elements with `position: sticky` use `--pane-head` as their `top`, to stay below the header. The browser adds the
      // scrolling element's padding to `top`, so this padding is subtracted. In a narrow pane, there is none.
      const padding = isBeside ? PADDING : 0;
      pane?.style.setProperty('--pane-head', `${current.offsetHeight - padding}px`);
    });
    observer.observe(current);
    return () => observer.disconnect();
  }, [isBeside]);
  return head;
}

type PaneHeadProps = { ref?: Ref<HTMLDivElement>; children: ReactNode };

/**
 * The head of the pane with the patient's name. It stays visible while the content scrolls, because users must see whose invoice
 * it is.
 */
export function PaneHead({ ref, children }: PaneHeadProps) {
  const isBeside = useContext(IsBeside);
  return (
    <div
      ref={ref}
      className={classes(
        'sticky z-2 -mx-3 -mt-3 grid gap-3 bg-(--pane-ground,var(--color-sheet)) px-3 pt-3',
        // The negative offset moves the sticky element over the padding, to the edge of the scrolling area.
        isBeside ? '-top-3' : 'top-0',
      )}
    >
      {children}
    </div>
  );
}

/**
 * The content of the side column. If the column is beside the main content, it scrolls separately, and the buttons below it stay
 * in place.
 */
export function SideParts({ children }: { children: ReactNode }) {
  const isBeside = useContext(IsBeside);
  return (
    <div
      className={classes(
        'flex flex-col gap-4 bg-paper p-3',
        isBeside ? 'min-h-0 flex-1 overflow-x-hidden overflow-y-auto' : 'border-t',
      )}
    >
      {children}
    </div>
  );
}

export function SidePart({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title}>
      <h3 className={`${SECTION_TITLE} mb-1`}>{title}</h3>
      {children}
    </section>
  );
}

/** The bottom part of the side column, with a title and its own buttons. */
export function SideFoot({ title, children }: { title: string; children: ReactNode }) {
  const isBeside = useContext(IsBeside);
  return (
    <div className={classes('border-t bg-paper p-3', isBeside && 'max-h-3/5 shrink-0 overflow-x-hidden overflow-y-auto')}>
      <SidePart title={title}>{children}</SidePart>
    </div>
  );
}

/** The buttons for the next steps at the bottom of the side column. The main button is the last one. */
export function SideButtons({ children }: { children: ReactNode }) {
  const isBeside = useContext(IsBeside);
  return (
    <div className={classes('border-t bg-paper p-3', isBeside ? 'shrink-0' : 'sticky bottom-0 z-1')}>
      <div role="group" aria-label="Main actions" className={classes('grid gap-2', !isBeside && 'auto-cols-fr grid-flow-col')}>
        {children}
      </div>
    </div>
  );
}
