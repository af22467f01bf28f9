// The frame of an open invoice: the work on the left, where it stands and what comes next in a column on the right.
import { classes, SECTION_TITLE } from '@orvane/ui-kit';
import { createContext, type ReactNode, type Ref, type RefObject, useContext, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

/** Whether the column stands beside the work, or under it. */
const IsBeside = createContext(true);

/** Pixels that the work needs beside its column: a table with steps in its rows, or anything slimmer. */
const ROOM = { table: 768, slim: 560 };

/** A field that takes the cursor comes clear of what stays in view: whose invoice it is, and a line that answers a key. */
const CLEAR = '[--answer-room:3.5rem] scroll-pt-[calc(var(--pane-head,0px)+var(--answer-room))] scroll-pb-12';

type PaneColumnsProps = {
  children: ReactNode;
  /** What the column is: "Invoice status". */
  sideLabel?: string;
  side?: ReactNode;
  room?: keyof typeof ROOM;
};

/** Reaches the edges of its pane. Without room for the column it stands under the work, and its steps stay in view. */
export function PaneColumns({ children, sideLabel, side, room = 'table' }: PaneColumnsProps) {
  const [pane, isBeside] = useIsAtLeast(ROOM[room]);
  return (
    <IsBeside value={isBeside}>
      {/* Marked as a mailbox is: the page around it gives up its own margins. */}
      <div
        ref={pane}
        data-mailbox=""
        className={classes('flex h-full', isBeside ? 'overflow-hidden' : `flex-col overflow-x-hidden overflow-y-auto ${CLEAR}`)}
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

/** Of the pane shown last: the next one is as wide. */
let latestWidth = Number.POSITIVE_INFINITY;

function useIsAtLeast(width: number) {
  const element = useRef<HTMLDivElement>(null);
  const [isWide, setWide] = useState(latestWidth >= width);
  useLayoutEffect(() => {
    const shown = element.current;
    if (!shown) return;
    const observer = new ResizeObserver(() => {
      // Out of sight it has no width, and nothing to lay out.
      if (shown.clientWidth === 0) return;
      latestWidth = shown.clientWidth;
      // Before the frame is drawn.
      flushSync(() => setWide(latestWidth >= width));
    });
    observer.observe(shown);
    return () => observer.disconnect();
  }, [width]);
  return [element, isWide] as const;
}

/** Pixels around what scrolls. */
const PADDING = 12;

/**
 * Tells the pane how much of it a head covers, for a step whose fields must come clear of it. It lays the pane out a second time,
 * so an invoice that only opens does without.
 */
export function useHeadRoom(): RefObject<HTMLDivElement | null> {
  const isBeside = useContext(IsBeside);
  const head = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { current } = head;
    if (!current) return;
    const pane = current.closest<HTMLElement>('[data-mailbox]');
    const observer = new ResizeObserver(() => {
      // As what sticks below it measures.
      const padding = isBeside ? PADDING : 0;
      pane?.style.setProperty('--pane-head', `${current.offsetHeight - padding}px`);
    });
    observer.observe(current);
    return () => observer.disconnect();
  }, [isBeside]);
  return head;
}

type PaneHeadProps = { ref?: Ref<HTMLDivElement>; children: ReactNode };

/** Stays in view while the work moves under it: whoever works here must see whose invoice it is. */
export function PaneHead({ ref, children }: PaneHeadProps) {
  const isBeside = useContext(IsBeside);
  return (
    <div
      ref={ref}
      className={classes(
        'sticky z-2 -mx-3 -mt-3 grid gap-3 bg-(--pane-ground,var(--color-sheet)) px-3 pt-3',
        // What scrolls measures from inside its own padding.
        isBeside ? '-top-3' : 'top-0',
      )}
    >
      {children}
    </div>
  );
}

/** What the column says; beside the work it scrolls above the steps at its foot. */
export function SideParts({ children }: { children: ReactNode }) {
  const isBeside = useContext(IsBeside);
  return (
    <div
      className={classes(
        'flex flex-col gap-4 bg-paper p-3',
        // Beside the work this column scrolls, else the whole pane, which has no padding.
        isBeside ? 'min-h-0 flex-1 overflow-x-hidden overflow-y-auto' : 'border-t [--pane-foot:0px]',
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

/** A part at the column's foot with steps of its own. */
export function SideFoot({ title, children }: { title: string; children: ReactNode }) {
  const isBeside = useContext(IsBeside);
  return (
    <div className={classes('border-t bg-paper p-3', isBeside && 'max-h-3/5 shrink-0 overflow-x-hidden overflow-y-auto')}>
      <SidePart title={title}>{children}</SidePart>
    </div>
  );
}

/** The next steps at the column's foot, the main one last. */
export function SideSteps({ children }: { children: ReactNode }) {
  const isBeside = useContext(IsBeside);
  return (
    <div className={classes('border-t bg-paper p-3', isBeside ? 'shrink-0' : 'sticky bottom-0 z-1')}>
      <div role="group" aria-label="Main actions" className={classes('grid gap-2', !isBeside && 'auto-cols-fr grid-flow-col')}>
        {children}
      </div>
    </div>
  );
}
