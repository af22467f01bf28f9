import type { LabTestView, LineTest, MarkedResult } from '@orvane/application';
import { isFlaggedMark, isSameUnit } from '@orvane/domain';
import { classes, Table, Td } from '@orvane/ui-kit';
import { markText } from '../lab-text.ts';
import { dayOfTest, findPreviousValue, type PreviousValues, valuesOf } from './test-results.ts';

type TestValuesProps = { test: LineTest; view: LabTestView | undefined };

const nameOf = (view: LabTestView | undefined, { code }: MarkedResult) =>
  view?.test.parameters.find(parameter => parameter.code === code)?.name ?? code;

function Value({ value, unit }: { value: string; unit: string }) {
  return (
    <span className="wrap-anywhere whitespace-pre-line">
      <b className="font-semibold">{value}</b> {unit}
    </span>
  );
}

const markLook = (isFlagged: boolean) => (isFlagged ? 'font-semibold text-warn' : 'text-muted');

/** A table of a test's values and their marks, such as "high". It includes values that aren't released yet. */
export function TestValues({ test, view }: TestValuesProps) {
  return (
    <Table aria-label={`${test.shortCode} values`}>
      <tbody>
        {valuesOf(test).map(value => (
          <tr key={value.code} className="*:align-top!">
            <Td>{nameOf(view, value)}</Td>
            <Td>
              <Value {...value} />
            </Td>
            <Td className={markLook(isFlaggedMark(value.mark))}>
              {[markText(value.mark), !value.released && 'not yet released'].filter(Boolean).join(' ')}
            </Td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}

/** The widths of the report's columns after the first one. The tables of values inside the report use the same widths. */
export const REPORT_COLUMNS = { result: '34%', previous: '26%' };

type ReportValuesProps = TestValuesProps & {
  previous: PreviousValues | undefined;
  /**
   * The day in the heading above the patient's earlier values. Null if there are no earlier values, or if they are from different
   * days.
   */
  sharedDay: string | null;
};

/** The table of a test's values on a report. Its last column shows the patient's earlier values. */
export function ReportValues({ test, view, previous, sharedDay }: ReportValuesProps) {
  const values = valuesOf(test);
  const testDay = sharedDay ?? dayOfTest(test, previous);
  const isLone = values.length === 1;
  return (
    // The table is as wide as the row around it, so that its columns line up with those of the outer table.
    <Table aria-label={`${test.shortCode} values`} className="-mx-2 w-[calc(100%+1rem)]! table-fixed">
      <colgroup>
        <col />
        <col style={{ width: REPORT_COLUMNS.result }} />
        {previous && <col style={{ width: REPORT_COLUMNS.previous }} />}
      </colgroup>
      <tbody>
        {values.map(value => {
          const name = nameOf(view, value);
          const isFlagged = isFlaggedMark(value.mark);
          const before = findPreviousValue(previous, test, value);
          return (
            <tr key={value.code} className="*:align-top!">
              <Td className="wrap-anywhere">{isLone && name === view?.test.name ? 'Result' : name}</Td>
              <Td>
                <Value {...value} />{' '}
                <span className={markLook(isFlagged)}>
                  {[isFlagged && markText(value.mark), !value.released && 'not yet released'].filter(Boolean).join(' ')}
                </span>
              </Td>
              {previous && (
                <Td>
                  {before ? (
                    <>
                      <span className={classes(before.flagged && 'font-semibold text-warn')}>{before.value}</span>{' '}
                      {before.unit !== '' && !isSameUnit(before.unit, value.unit) && before.unit}{' '}
                      {before.day !== testDay && <span className="text-tiny text-muted">{before.day}</span>}
                    </>
                  ) : (
                    '—'
                  )}
                </Td>
              )}
            </tr>
          );
        })}
      </tbody>
    </Table>
  );
}
