import { classes, Table, Th } from '@orvane/ui-kit';
import { Fragment, type ReactNode } from 'react';
import type { EnteredValues, EvaluatedEntry } from './entry-model.ts';

export type ValuesColumn = {
  heading: string;
  /** The CSS classes for the width. Without them the column takes the remaining space. */
  width?: string;
  /** Set this for a column of numbers. The heading is then aligned to the end, as the numbers are. */
  end?: boolean;
  /** Shown beside the heading. */
  hint?: ReactNode;
};

export type ValuesTableProps = {
  label: string;
  columns: readonly ValuesColumn[];
  /** The CSS class for the table's minimum width. In a narrower pane the table scrolls sideways. */
  least?: string;
  entry: EnteredValues;
  /** Returns the table row of one value. */
  children: (value: EvaluatedEntry) => ReactNode;
};

/**
 * Whether a result is a text without unit and reference, such as the findings of a culture. The text then also takes up the empty
 * columns for unit and reference.
 */
export const isFindingsText = ({ resultType, unit }: EvaluatedEntry['param'], reference: string): boolean =>
  resultType === 'text' && unit === '' && reference === '';

/**
 * Whether an earlier text is too long for a narrow column such as "Previous". In the row of a findings text, it is then shown below
 * the value.
 */
export const isLongText = (text: string): boolean => text.length > 60;

/** Stands in a narrow column if its text is shown below the value. */
export const SEE_BELOW = 'See below';

/** The table of a test's values, in report order. */
export function ValuesTable({ label, columns, least, entry: { parameters, evaluated }, children }: ValuesTableProps) {
  return (
    <div className="@container relative overflow-x-auto rounded-field border bg-paper">
      <Table aria-label={label} className={classes('table-fixed', least)}>
        <colgroup>
          {columns.map(({ heading, width }) => (
            <col key={heading} className={width} />
          ))}
        </colgroup>
        <thead>
          <tr>
            {columns.map(({ heading, end, hint }) => (
              <Th key={heading} scope="col" className={classes('align-bottom whitespace-normal!', end && 'text-end')}>
                {heading} {hint && <span className="ml-0.5">{hint}</span>}
              </Th>
            ))}
          </tr>
        </thead>
        <tbody>
          {parameters.map(({ code }) => {
            const value = evaluated.get(code);
            return value && <Fragment key={code}>{children(value)}</Fragment>;
          })}
        </tbody>
      </Table>
    </div>
  );
}
