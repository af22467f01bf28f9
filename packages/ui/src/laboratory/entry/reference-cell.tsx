import type { CopiedParameter } from '@orvane/contracts';
import { Td } from '@orvane/ui-kit';

type ReferenceCellProps = {
  param: Pick<CopiedParameter, 'referenceText'>;
  /** The normal values that apply to this patient: `referenceText` or a part of it. */
  reference: string;
};

/** A range of numbers, such as "12.0 - 15.0", with the characters that touch it. */
const RANGE = /(\S*[\d.,] - [\d.,]\S*)/;

/** Shows a reference in a narrow column. The text wraps inside a range of numbers only if the range is wider than the column. */
export const ReferenceCell = ({ param: { referenceText }, reference }: ReferenceCellProps) => (
  <Td className="text-small wrap-anywhere whitespace-pre-line" title={reference === referenceText ? undefined : referenceText}>
    {reference.split(RANGE).map((part, place) =>
      RANGE.test(part) ? (
        // biome-ignore lint/suspicious/noArrayIndexKey: The parts of a reference never change their order.
        <span key={place} className="inline-block">
          {part}
        </span>
      ) : (
        part
      ),
    )}
  </Td>
);
