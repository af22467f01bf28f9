import type { LabTestRecord, LabTestView } from '@orvane/application';
import { formatWhen } from '../../words/time-text.ts';
import { nameIn, staffAndTimeOfStep, stepText, stepTimes, stepWords } from './test-steps.ts';

export type StepsProps = {
  view: LabTestView;
  /** The time at which the invoice was made. */
  since: string;
  timeZone: string;
  /** Selects the steps to show. Without this function, all steps are shown. */
  only?: (record: LabTestRecord) => boolean;
};

/** Lists the steps of a test, each with its time and the person who did it. Renders nothing if there are none. */
export function Steps({ view, since, timeZone, only }: StepsProps) {
  const records = only ? view.records.filter(only) : view.records;
  if (records.length === 0) return null;
  const times = stepTimes(
    records.map(record => staffAndTimeOfStep(record).at),
    since,
    timeZone,
  );
  return (
    <ul aria-label={`${view.test.shortCode} times`} className="grid gap-1.5 border-l pl-2.5 text-small">
      {records.map((record, index) => {
        const text = stepText(record);
        const { staffId, at } = staffAndTimeOfStep(record);
        return (
          <li key={record.id} className="wrap-anywhere">
            {stepWords(record)} · <span title={formatWhen(at, timeZone)}>{times[index]}</span>
            <div className="text-muted">{nameIn(view, staffId)}</div>
            {text && <div className="text-muted">{text}</div>}
          </li>
        );
      })}
    </ul>
  );
}
