import { Td } from '@orvane/ui-kit';
import { ownRange } from '../lab-text.ts';
import type { EvaluatedEntry } from './entry-model.ts';

type ReferenceCellProps = {
  entry: Pick<EvaluatedEntry, 'param' | 'rule'>;
  /** The patient's part of the parameter's reference text. */
  reference: string;
};

/** What is normal, in the lab's own words, and for a patient whom those leave out also in numbers. */
export function ReferenceCell({ entry: { param, rule }, reference }: ReferenceCellProps) {
  const range = ownRange(reference, param, rule);
  return (
    <Td
      className="text-small wrap-anywhere whitespace-pre-line"
      title={reference === param.referenceText ? undefined : param.referenceText}
    >
      {reference}
      {range && <p className="font-semibold">{range}</p>}
    </Td>
  );
}
