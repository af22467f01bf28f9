import type { RunTest } from '@orvane/application';
import { isFlaggedMark, isSameUnit } from '@orvane/domain';
import { classes, ValueField } from '@orvane/ui-kit';
import { useState } from 'react';
import type { EvaluatedEntry } from '../entry/entry-model.ts';
import { entryFieldAttributes, valueKind } from '../entry/entry-stops.ts';
import { useValueTyping } from '../entry/use-value-typing.ts';
import { markWords } from '../entry/value-marks.ts';
import { valueNotes } from '../entry/value-notes.ts';

type RunCellProps = {
  row: RunTest;
  entry: EvaluatedEntry;
  /** The unit in the column's heading. */
  headedUnit: string;
  editable: boolean;
  onText: (text: string) => void;
};

/** Long numbers get smaller digits in a narrow column. If they were cut off, 150000 would read as 15000. */
const valueSize = (value: string) =>
  value.length > 4 ? `min(var(--text-body), var(--value-room) / ${value.length * 0.6})` : undefined;

/**
 * Returns the messages about a value, such as why it can't be saved. They appear below the patient's row and in the value's
 * tooltip.
 */
export const cellNotes = (entry: EvaluatedEntry) => valueNotes(entry, 'Typed over');

/**
 * The box for one result on the page "By run", where one test is entered for many patients. The result's mark, such as "High", is
 * shown below.
 */
export function RunCell({ row, entry, headedUnit, editable, onText }: RunCellProps) {
  const { param, value, readOnly, mark, problem } = entry;
  const typing = useValueTyping(param, onText);
  // A value with several lines gets a multi-line box, because a one-line box would delete the line breaks. The kind of box
  // doesn't change while the user types.
  const [hasLines] = useState(value.includes('\n'));
  const isFlagged = isFlaggedMark(mark);
  const words = markWords(entry);
  const title = [...cellNotes(entry).map(({ text }) => text), ...(isFlagged || words === '' ? [] : [words])].join(' · ');
  const isNumber = param.resultType === 'number' || param.resultType === 'calculated';
  // Shows the value's unit if the column's heading has another one, for example after a change in the catalog. Otherwise, users
  // could type the value in the wrong unit.
  const ownUnit = isSameUnit(param.unit, headedUnit) ? '' : param.unit;
  return (
    <>
      <span className="block">
        <ValueField
          {...typing}
          {...entryFieldAttributes(valueKind(entry, editable), row.labTestId, param.code)}
          label={[row.dayNumber, param.name, ownUnit && `(${ownUnit})`].filter(Boolean).join(' ')}
          value={value}
          size="sm"
          multiline={hasLines}
          rows={1}
          readOnly={!editable || readOnly}
          outside={isFlagged}
          // Words get a narrower font, so that "Pale yellow" isn't cut off and read as "Pale".
          words={!isNumber}
          inputMode={isNumber ? 'decimal' : undefined}
          title={title === '' ? undefined : title}
          aria-invalid={problem !== null || undefined}
          style={isNumber ? { fontSize: valueSize(value) } : undefined}
          className={classes(
            // When the browser scrolls to a focused cell, these margins keep it visible beside the fixed columns. They also leave
            // room below it for an error message.
            'min-w-0 scroll-mt-12 scroll-mr-38 scroll-mb-20 scroll-ml-57 px-1!',
            // Without `contain-strict`, each typed digit would make the browser lay out the whole grid again.
            hasLines ? 'min-h-0! resize-none!' : 'contain-strict',
          )}
        />
      </span>
      {/* Beside the value, the unit would leave too little room: "12.45" would read as "12.4". */}
      {ownUnit && <span className="block text-end text-tiny font-bold wrap-anywhere text-warn">{ownUnit}</span>}
      {/* Space for the mark, such as "High", is always reserved. Otherwise the rows below would move when the mark appears or
          disappears. */}
      <span className="block h-4 contain-size contain-layout text-end text-tiny font-bold whitespace-nowrap text-warn">
        {isFlagged && words}
      </span>
    </>
  );
}
