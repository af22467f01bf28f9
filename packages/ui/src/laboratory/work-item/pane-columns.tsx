// The frame of an open invoice: the work on the left, where it stands and what comes next in a column on the right.
import { SECTION_TITLE } from '@orvane/ui-kit';
import type { ReactNode } from 'react';

export type PaneColumnsProps = {
  children: ReactNode;
  /** What the column is: "Invoice status". */
  sideLabel?: string;
  side?: ReactNode;
};

/** Reaches the edges of its pane. In a narrow one the column stands under the work, and its steps stay in view. */
export function PaneColumns({ children, sideLabel, side }: PaneColumnsProps) {
  return (
    // Marked as a mailbox is: the page around it gives up its own margins.
    <div data-mailbox="" className="@container h-full">
      <div className="flex h-full flex-col overflow-x-hidden overflow-y-auto @3xl:flex-row @3xl:overflow-hidden">
        <div className="flex min-w-0 flex-[1_0_auto] flex-col gap-3 p-3 @3xl:flex-[1_1_0] @3xl:overflow-x-hidden @3xl:overflow-y-auto">
          {children}
        </div>
        {side && (
          <aside
            aria-label={sideLabel}
            className="contents @3xl:flex @3xl:w-70 @3xl:shrink-0 @3xl:flex-col @3xl:overflow-x-hidden @3xl:overflow-y-auto @3xl:border-l @3xl:bg-paper"
          >
            {side}
          </aside>
        )}
      </div>
    </div>
  );
}

/** Stays in view while the work moves under it: whoever works here must see whose invoice it is. */
// What scrolls measures from inside its own padding.
export const PaneHead = ({ children }: { children: ReactNode }) => (
  <div className="sticky top-0 z-2 -mx-3 -mt-3 grid gap-3 bg-(--pane-ground,var(--color-sheet)) px-3 pt-3 @3xl:-top-3">
    {children}
  </div>
);

/** What the column says. */
export function SideParts({ children }: { children: ReactNode }) {
  return <div className="flex flex-col gap-4 border-t bg-paper p-3 @3xl:border-t-0">{children}</div>;
}

export function SidePart({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title}>
      <h3 className={`${SECTION_TITLE} mb-1`}>{title}</h3>
      {children}
    </section>
  );
}

/** The next steps at the column's foot, the main one last. */
export function SideSteps({ children }: { children: ReactNode }) {
  return (
    <div className="sticky bottom-0 z-1 mt-auto border-t bg-paper p-3 @3xl:border-t-0">
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for the fields of a form */}
      <div role="group" aria-label="Main actions" className="grid auto-cols-fr grid-flow-col gap-2 @3xl:grid-flow-row">
        {children}
      </div>
    </div>
  );
}
