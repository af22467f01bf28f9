import type { LabDetails, ReportSetup } from '@orvane/contracts';
import type { LetterheadMeasure } from '@orvane/templates';
import { Button } from '@orvane/ui-kit';
import { USES, usesInWords } from '../../letterhead/letterhead-list.ts';
import { findElementIdsOverReport } from '../../letterhead/over-report.ts';
import { useLetterheadMeasure } from '../../letterhead/use-letterhead-measure.ts';
import type { CardLink } from './settings-card.tsx';

type Designs = NonNullable<ReportSetup['letterheadDesigns']>;
type AddressRoomProps = { lab: LabDetails; designs: Designs; letterheads: CardLink | undefined };

/** Warns if the address is too long for the letterhead and would print over the text below. */
export function AddressTooLongWarning({ lab, designs, letterheads }: AddressRoomProps) {
  const { measure } = useLetterheadMeasure();
  const tooLongOn = (use: keyof Designs) => measure !== null && isTooLong(designs[use], lab, measure);
  const inUse = { reports: tooLongOn('reports'), invoices: tooLongOn('invoices') };
  if (!USES.some(use => inUse[use])) return null;
  return (
    <div className="col-span-full text-small">
      <p className="font-semibold text-late">
        The letterhead has no room for this address: on {usesInWords(inUse)} it prints over what stands below.
      </p>
      {letterheads && (
        <Button variant="text" size="xs" className="-ml-1" onClick={letterheads.open}>
          Make room on the letterhead ›
        </Button>
      )}
    </div>
  );
}

/**
 * Whether the address makes the letterhead overlap the text of the report or invoice. Elements that overlap even without an
 * address don't count, because they were placed there on purpose.
 */
function isTooLong(design: Designs[keyof Designs], lab: LabDetails, measure: LetterheadMeasure): boolean {
  if (design.preprinted) return false;
  const anyway = findElementIdsOverReport(design, { ...lab, addressLines: [] }, measure);
  return findElementIdsOverReport(design, lab, measure).some(id => !anyway.includes(id));
}
