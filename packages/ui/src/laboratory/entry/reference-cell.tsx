import type { CopiedParameter } from '@orvane/contracts';
import { Td } from '@orvane/ui-kit';

type ReferenceCellProps = {
  param: Pick<CopiedParameter, 'referenceText'>;
  /** The normal values that apply to this patient: `referenceText` or a part of it. */
  reference: string;
};

export const ReferenceCell = ({ param: { referenceText }, reference }: ReferenceCellProps) => (
  <Td className="text-small wrap-anywhere whitespace-pre-line" title={reference === referenceText ? undefined : referenceText}>
    {reference}
  </Td>
);
