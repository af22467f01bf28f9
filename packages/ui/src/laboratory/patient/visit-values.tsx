/*
 * Shows, below the row of a visit, one line per test with its released values, and a button for
 * the report once at least one test is released. releasedValues picks the results to show. If it
 * finds none, the stage of the test and the presence of a results list decide the words shown
 * instead.
 */
import type { LineTest, MarkedResult, WorkInvoiceLine } from '@orvane/application';
import { isFlaggedMark } from '@orvane/domain';
import { Button, classes, Pill } from '@orvane/ui-kit';
import { Fragment } from 'react';
import { markText } from '../lab-text.ts';
import { testTone } from '../worklist/worklist-row.ts';
import { releasedValues } from './visit-words.ts';

type VisitValuesProps = {
  visit: WorkInvoiceLine;
  /** Prints or sends the visit's report. */
  onReport: (() => void) | undefined;
};

/** Shows the results of a visit's tests below its row. */
export function VisitValues({ visit, onReport }: VisitValuesProps) {
  return (
    <div className="grid justify-items-start gap-1.5 py-1">
      {visit.tests.map(test => (
        <div key={test.labTestId} className="wrap-anywhere">
          <Pill tone={testTone(test)}>{test.shortCode}</Pill> <TestValues test={test} />
        </div>
      ))}
      {onReport && visit.tests.some(({ stage }) => stage === 'released') && (
        <Button size="xs" onClick={onReport}>
          Print or send report
        </Button>
      )}
    </div>
  );
}

function TestValues({ test }: { test: LineTest }) {
  const values = releasedValues(test);
  // Also taken when results exist but are blank or not released, so a released test can end up
  // here.
  if (values.length === 0) return <span className="text-muted">{noValuesText(test)}</span>;
  return values.map((value, index) => (
    <Fragment key={value.code}>
      {index > 0 && ' · '}
      <span className={classes(isFlaggedMark(value.mark) && 'font-bold text-warn')}>{valueWords(value)}</span>
    </Fragment>
  ));
}

function noValuesText({ stage, results }: LineTest): string {
  if (stage === 'not-done') return 'Not done';
  // Users who may not see values receive none, even if the test is released.
  return stage === 'released' && !results ? 'Released' : 'No released values';
}

/**
 * Empty parts are dropped, so a missing unit leaves no double space: code "high", value "1" and no
 * unit give "high 1 High".
 */
const valueWords = ({ code, value, unit, mark }: MarkedResult) => [code, value, unit, markText(mark)].filter(Boolean).join(' ');
