// The frame of the finance pages, and of others like them: the work on the left, facts and steps in a column on the right.
import { MainActions, SECTION_TITLE, StatTile, type StatTileProps } from '@orvane/ui-kit';
import type { ReactNode, Ref } from 'react';

/** Reaches the edges of its page. */
export function SideColumnLayout({ children, side }: { children: ReactNode; side: ReactNode }) {
  return (
    // Marked as a mailbox is: pages and cards give up their own margins for it.
    <div data-mailbox="" className="flex h-full min-h-0">
      <div className="scroll-pane min-w-0 flex-1">{children}</div>
      {side}
    </div>
  );
}

type SideColumnProps = {
  label: string;
  children?: ReactNode;
  /** The upper part, as a place that parts of the page fill. */
  childrenRef?: Ref<HTMLDivElement>;
  /** At the foot, the main one last. */
  steps?: ReactNode;
};

export function SideColumn({ label, children, childrenRef, steps }: SideColumnProps) {
  return (
    <aside aria-label={label} className="flex w-75 shrink-0 flex-col border-l bg-paper">
      <div ref={childrenRef} className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-4">
        {children}
      </div>
      {steps && (
        <div className="grid border-t p-4">
          <MainActions layout="column">{steps}</MainActions>
        </div>
      )}
    </aside>
  );
}

/** The column's one big figure. */
export function SideFigure({ label, value, note }: { label: string; value: ReactNode; note?: ReactNode }) {
  return (
    <section aria-label={label}>
      <h3 className={SECTION_TITLE}>{label}</h3>
      <p className="text-figure font-semibold tabular-nums">{value}</p>
      {note && <p className="text-small text-muted">{note}</p>}
    </section>
  );
}

type SideFact = { term: string; value?: ReactNode };

const isMissing = (value: ReactNode) => value === undefined || value === null || value === '' || value === false;

/** A record's facts; without any that is known, nothing. */
export function SideFacts({ label, facts }: { label: string; facts: readonly SideFact[] }) {
  const known = facts.filter(({ value }) => !isMissing(value));
  if (known.length === 0) return null;
  return (
    <section aria-label={label} className="border-t pt-3">
      <h3 className={`${SECTION_TITLE} mb-2`}>{label}</h3>
      <dl className="grid gap-2">
        {known.map(({ term, value }) => (
          <div key={term}>
            <dt className="text-small text-muted">{term}</dt>
            <dd className="wrap-anywhere whitespace-pre-line">{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}

export type TileFigure = Omit<StatTileProps, 'onOpen'>;

/** The figures above a ledger's or report's lines. */
export function FigureTiles({ label, figures }: { label: string; figures: readonly TileFigure[] }) {
  return (
    <div role="group" aria-label={label} className="grid grid-cols-2 gap-3 xl:auto-cols-fr xl:grid-flow-col xl:grid-cols-none">
      {figures.map(figure => (
        <StatTile key={figure.label} {...figure} />
      ))}
    </div>
  );
}
