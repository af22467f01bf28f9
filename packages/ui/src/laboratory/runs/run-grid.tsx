import type { CopiedParameter } from '@orvane/contracts';
import { classes, Table, Th } from '@orvane/ui-kit';
import type { ReactNode, Ref } from 'react';

declare module 'react' {
  interface CSSProperties {
    /** The width available for a value's text. The font size of long values is calculated from it. */
    '--value-room'?: string;
  }
}

/**
 * The largest number of value columns that are narrowed to fit into the pane. With more columns, the grid scrolls sideways
 * instead.
 */
const MOST_FITTED = 10;

const PATIENT_REM = 14;
/**
 * The smallest widths of the status column and of a value column, in rem. `FITTED` is for grids that fit into the pane,
 * `SCROLLING` for grids that scroll sideways. `VALUE_REM` is the largest width of a value column.
 */
const FITTED = { status: 7, value: 3.5 };
const SCROLLING = { status: 9, value: 6 };
const VALUE_REM = 6;
/** The padding and borders around a value's text, in rem. */
const VALUE_EDGES_REM = 1.25;

/** A text column is as wide as two number columns. */
const partsOf = ({ resultType }: CopiedParameter) => (resultType === 'text' ? 2 : 1);

/** For cells that stay in view while the values scroll. Their edge is a shadow, because a border would scroll with the table. */
export const STICKY_EDGES = {
  start: 'left-0 shadow-[inset_-1px_0_var(--color-line)]',
  end: 'right-0 shadow-[inset_1px_0_var(--color-line)]',
};

type RunGridProps = {
  label: string;
  columns: readonly CopiedParameter[];
  onPointerDown: () => void;
  ref: Ref<HTMLTableElement>;
  /** The rows of the grid. Each row is a `tbody`. */
  children: ReactNode;
};

/** The grid for the results of one test, with a row for each patient and a column for each parameter. */
export function RunGrid({ label, columns, onPointerDown, ref, children }: RunGridProps) {
  const parts = columns.reduce((sum, column) => sum + partsOf(column), 0);
  const least = columns.length > MOST_FITTED ? SCROLLING : FITTED;
  const others = PATIENT_REM + least.status;
  const widthOf = (own: number) =>
    `clamp(${least.value * own}rem, (100cqw - ${others}rem) / ${parts} * ${own}, ${VALUE_REM * own}rem)`;
  return (
    <div className="@container relative min-h-60 flex-1 overflow-auto rounded-field border bg-paper">
      <Table
        ref={ref}
        aria-label={label}
        onPointerDown={onPointerDown}
        // Moves the line below the last patient onto the box's own border, so that only one line shows.
        className="-mb-px table-fixed border-b"
        style={{
          minWidth: `${others + parts * least.value}rem`,
          '--value-room': `calc(${widthOf(1)} - ${VALUE_EDGES_REM}rem)`,
        }}
      >
        <colgroup>
          <col style={{ width: `${PATIENT_REM}rem` }} />
          {columns.map(column => (
            <col key={column.code} style={{ width: widthOf(partsOf(column)) }} />
          ))}
          <col />
        </colgroup>
        <thead>
          <tr>
            <Heading title="Day no. and patient" edge={STICKY_EDGES.start}>
              Patient
            </Heading>
            {columns.map(({ code, name, unit }) => (
              <Heading key={code} title={unit ? `${name} (${unit})` : name} isNumber>
                {code}
                {unit && <span className="block text-tiny font-normal">{unit}</span>}
              </Heading>
            ))}
            <Heading edge={STICKY_EDGES.end}>Status</Heading>
          </tr>
        </thead>
        {children}
      </Table>
    </div>
  );
}

type HeadingProps = {
  title?: string;
  /** The classes that keep this heading in view while the others scroll sideways. */
  edge?: string;
  isNumber?: boolean;
  children: ReactNode;
};

function Heading({ title, edge, isNumber = false, children }: HeadingProps) {
  return (
    <Th
      scope="col"
      title={title}
      className={classes(
        'sticky top-0 bg-paper align-bottom whitespace-normal! wrap-anywhere',
        edge ? `z-3 ${edge}` : 'z-2',
        isNumber && 'px-1.5! text-end',
      )}
    >
      {children}
    </Th>
  );
}
