import type { RunTest } from '@orvane/application';
import { differenceText, findDifferences, patientInList } from '../../patients/namesakes.ts';
import { currentLabTimeZone } from '../../reading/lab-time-zone.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { stepTimes } from '../work-item/test-steps.ts';

type Row = Pick<RunTest, 'labTestId' | 'patient' | 'placedAt' | 'collectedAt'>;

/**
 * Describes how rows with the same patient's name differ. For different patients, this is their age, sex or phone number. For
 * several samples of one patient, it is the time of collection. The keys are the ids of the rows' tests. Other rows have an empty
 * text.
 */
export function describeRowDifferences(rows: readonly Row[]): ReadonlyMap<string, string> {
  const namesakes = findDifferences(rows.map(({ patient }) => patientInList(patient)));
  const ofPatient = Map.groupBy(rows, ({ patient }) => patient.id);
  return new Map(
    rows.map(({ labTestId, patient, placedAt, collectedAt }) => {
      const hasSeveral = (ofPatient.get(patient.id)?.length ?? 0) > 1;
      const [time] = hasSeveral && collectedAt ? stepTimes([collectedAt], placedAt, currentLabTimeZone()) : [];
      return [labTestId, joinWithDots(differenceText(namesakes.get(patient.id)), time && `collected ${time}`)];
    }),
  );
}
