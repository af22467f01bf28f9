import { classes, Table, Th } from '@orvane/ui-kit';
import { Fragment, type ReactNode } from 'react';
import type { EnteredValues, EvaluatedEntry } from './entry-model.ts';

export type ValuesColumn = {
  heading: string;
  /** As classes; without any it takes what the others leave. */
  width?: string;
  /** Stands over the end of its numbers. */
  end?: boolean;
  /** Beside the heading. */
  hint?: ReactNode;
};

export type ValuesTableProps = {
  label: string;
  columns: readonly ValuesColumn[];
  /** The least width, as a class: in a narrower pane the table scrolls sideways. */
  least?: string;
  entry: EnteredValues;
  /** Draws the row of a value. */
  children: (value: EvaluatedEntry) => ReactNode;
};

/** Sentences, as of what grew in a culture, take the room of the unit and the reference that they don't have. */
export const isSentence = ({ resultType, unit }: EvaluatedEntry['param'], reference: string): boolean =>
  resultType === 'text' && unit === '' && reference === '';

/** A test's values in report order. */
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
