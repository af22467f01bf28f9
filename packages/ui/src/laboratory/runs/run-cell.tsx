import type { RunTest } from '@orvane/application';
import { isFlaggedMark } from '@orvane/domain';
import { classes, ValueField } from '@orvane/ui-kit';
import { useState } from 'react';
import type { EvaluatedEntry } from '../entry/entry-model.ts';
import { stopMarks, valueKind } from '../entry/entry-stops.ts';
import { useValueTyping, type ValueControl } from '../entry/use-value-typing.ts';
import { markWords } from '../entry/value-marks.ts';
import { valueNotes } from '../entry/value-notes.ts';

type RunCellProps = {
  row: RunTest;
  entry: EvaluatedEntry;
  /** The unit in the column's heading. */
  headedUnit: string;
  editable: boolean;
  fieldRef: (field: ValueControl | null) => void;
  onText: (text: string) => void;
};

/** Cut off, 150000 reads as 15000: a long number takes smaller figures in a narrow column. */
const valueSize = (value: string) =>
  value.length > 4 ? `min(var(--text-body), var(--value-room) / ${value.length * 0.6})` : undefined;

/** The refusal first. */
export const cellNotes = (entry: EvaluatedEntry) => valueNotes(entry, 'Typed over');

/** One value in the grid of a run, marked under its box. */
export function RunCell({ row, entry, headedUnit, editable, fieldRef, onText }: RunCellProps) {
  const { param, value, readOnly, mark, problem } = entry;
  const typing = useValueTyping(param, onText, fieldRef);
  // A box of one line would drop the breaks with the first key. It stays as it is while they are typed away.
  const [hasLines] = useState(value.includes('\n'));
  const isFlagged = isFlaggedMark(mark);
  const words = markWords(entry);
  const title = [...cellNotes(entry).map(({ text }) => text), ...(isFlagged || words === '' ? [] : [words])].join(' · ');
  const isNumber = param.resultType === 'number' || param.resultType === 'calculated';
  // An invoice from before a change of the catalog: its value must not be typed in the other unit.
  const ownUnit = param.unit === headedUnit ? '' : param.unit;
  return (
    <>
      <span className={ownUnit ? 'flex items-center gap-1' : 'block'}>
        <ValueField
          {...typing}
          {...stopMarks(valueKind(entry, editable), row.labTestId, param.code)}
          label={[row.dayNumber, param.name, ownUnit && `(${ownUnit})`].filter(Boolean).join(' ')}
          value={value}
          size="sm"
          multiline={hasLines}
          rows={1}
          readOnly={!editable || readOnly}
          outside={isFlagged}
          inputMode={isNumber ? 'decimal' : undefined}
          title={title === '' ? undefined : title}
          aria-invalid={problem !== null || undefined}
          style={isNumber ? { fontSize: valueSize(value) } : undefined}
          // Words need the narrower letters: cut off, "Pale yellow" and "Pale" read alike.
          className={classes(
            // Clear of what stays in view, and with room below for why the value is refused.
            'min-w-0 scroll-mt-12 scroll-mr-38 scroll-mb-20 scroll-ml-57 px-1!',
            !isNumber && 'font-sans! text-small!',
            // Else each digit lays out the whole run.
            hasLines ? 'field-sizing-content min-h-0! resize-none!' : 'contain-strict',
          )}
        />
        {ownUnit && <span className="shrink-0 text-tiny font-bold text-warn">{ownUnit}</span>}
      </span>
      {/* Its room is always there, or the rows below would jump with each half typed value. */}
      <span className="block h-4 contain-size contain-layout text-end text-tiny font-bold whitespace-nowrap text-warn">
        {isFlagged && words}
      </span>
    </>
  );
}
