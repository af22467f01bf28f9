// The two-column layout of the finance pages: the content on the left, key figures and buttons on the right.
import { MainActions, SECTION_TITLE, StatTile, type StatTileProps } from '@orvane/ui-kit';
import type { ReactNode, Ref } from 'react';

/** A two-column layout that fills the page up to its edges. */
export function SideColumnLayout({ children, side }: { children: ReactNode; side: ReactNode }) {
  return (
    // Pages and cards remove their padding around elements with `data-mailbox`.
    <div data-mailbox="" className="flex h-full min-h-0">
      <div className="scroll-pane min-w-0 flex-1">{children}</div>
      {side}
    </div>
  );
}

type SideColumnProps = {
  label: string;
  children?: ReactNode;
  /** A ref to the column's upper part, so that other parts of the page can show content in it. */
  childrenRef?: Ref<HTMLDivElement>;
  /** The buttons at the bottom of the column, with the main one last. */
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

/** A large number with its label, for the top of a side column. */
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

/** Lists a record's details and leaves out empty ones. Shows nothing if all are empty. */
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

/** A row of tiles with figures, above a ledger or report. */
export function FigureTiles({ label, figures }: { label: string; figures: readonly TileFigure[] }) {
  return (
    <div role="group" aria-label={label} className="grid grid-cols-2 gap-3 xl:auto-cols-fr xl:grid-flow-col xl:grid-cols-none">
      {figures.map(figure => (
        <StatTile key={figure.label} {...figure} />
      ))}
    </div>
  );
}
