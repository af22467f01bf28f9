import type { ListedPatient } from '@orvane/application';
import { haveSameName } from '@orvane/domain';

type RenameWarningProps = {
  /** The patient as stored. */
  patient: Pick<ListedPatient, 'name' | 'lastVisitDay' | 'mayHaveNewerVisits'>;
  /** The name that the user has typed. */
  name: string;
};

/**
 * Warns the user who renames a patient with earlier visits. Family members often share a phone number, so an invoice may have been
 * made for the wrong person. If that patient is renamed, somebody else gets the earlier results.
 */
export function RenameWarning({ patient, name }: RenameWarningProps) {
  const mayHaveVisits = patient.lastVisitDay !== null || patient.mayHaveNewerVisits;
  return (
    // The element stays on the page, because screen readers only announce text that is added to it later.
    <p role="status" className="text-small font-semibold text-warn empty:absolute">
      {mayHaveVisits && !haveSameName(patient.name, name) && RENAMED}
    </p>
  );
}

const RENAMED =
  'All earlier invoices and reports will show the new name. If this is another person, keep the old name. Then cancel the wrong invoice and make a new one.';
