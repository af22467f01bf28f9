import type { LabTestView } from '@orvane/application';
import { isCritical } from '../entry/value-marks.ts';
import { evaluateSubmittedValues } from './judged-values.ts';

/** Names the critical values of the tests that are about to be approved. The approver may not have scrolled down to them. */
export function CriticalValuesWarning({ views }: { views: readonly LabTestView[] }) {
  const critical = views
    .flatMap(view => [...evaluateSubmittedValues(view).values()].filter(isCritical))
    .map(({ param: { name, unit }, value }) => `${name} ${value} ${unit}`.trim());
  return critical.length > 0 && <p className="font-semibold wrap-anywhere text-warn">Critical: {critical.join(', ')}</p>;
}
