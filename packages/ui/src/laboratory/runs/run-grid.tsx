import type { CopiedParameter } from '@orvane/contracts';
import { classes, Table, Th } from '@orvane/ui-kit';
import type { ReactNode, Ref } from 'react';

/** More value columns than this keep their full width, and the grid scrolls sideways. */
const MOST_FITTED = 10;

const PATIENT_REM = 14;
const STATUS_REM = 9;
const VALUE_REM = 6;
const LEAST_VALUE_REM = 4;

/** A text takes the room of two numbers. */
const partsOf = ({ resultType }: CopiedParameter) => (resultType === 'text' ? 2 : 1);

type RunGridProps = {
  label: string;
  columns: readonly CopiedParameter[];
  onPointerDown: () => void;
  ref: Ref<HTMLTableElement>;
  /** The rows, each a row group. */
  children: ReactNode;
};

/** Patients down, parameters across. The headings and the patients stay in view while the values scroll. */
export function RunGrid({ label, columns, onPointerDown, ref, children }: RunGridProps) {
  const parts = columns.reduce((sum, column) => sum + partsOf(column), 0);
  const least = columns.length > MOST_FITTED ? VALUE_REM : LEAST_VALUE_REM;
  const share = `(100cqw - ${PATIENT_REM + STATUS_REM}rem) / ${parts}`;
  return (
    <div className="@container relative min-h-60 flex-1 overflow-auto rounded-field border bg-paper">
      <Table
        ref={ref}
        aria-label={label}
        onPointerDown={onPointerDown}
        // The line under the last patient lies under the box's own edge unless the rows end above it.
        className="-mb-px table-fixed border-b"
        style={{ minWidth: `${PATIENT_REM + STATUS_REM + parts * least}rem` }}
      >
        <colgroup>
          <col style={{ width: `${PATIENT_REM}rem` }} />
          {columns.map(column => {
            const own = partsOf(column);
            return (
              <col key={column.code} style={{ width: `clamp(${least * own}rem, ${share} * ${own}, ${VALUE_REM * own}rem)` }} />
            );
          })}
          <col />
        </colgroup>
        <thead>
          <tr>
            <Heading title="Day no. and patient" isFirst>
              Patient
            </Heading>
            {columns.map(({ code, name, unit }) => (
              <Heading key={code} title={unit ? `${name} (${unit})` : name} isNumber>
                {code}
                {unit && <span className="block text-tiny font-normal">{unit}</span>}
              </Heading>
            ))}
            <Heading>Status</Heading>
          </tr>
        </thead>
        {children}
      </Table>
    </div>
  );
}

type HeadingProps = { title?: string; isFirst?: boolean; isNumber?: boolean; children: ReactNode };

function Heading({ title, isFirst = false, isNumber = false, children }: HeadingProps) {
  return (
    <Th
      scope="col"
      title={title}
      className={classes(
        'sticky top-0 bg-paper align-bottom whitespace-normal! wrap-anywhere',
        isFirst ? 'left-0 z-3 border-r' : 'z-2',
        isNumber && 'px-1.5! text-end',
      )}
    >
      {children}
    </Th>
  );
}
