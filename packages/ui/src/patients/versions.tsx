/*
 * Draws a table with a row for each patient field, the refused change on the left and the current
 * version on the right. Both sides are turned into text in the same way, and that text decides
 * whether a row is marked as differing. The right heading comes from `current` but the values come
 * from `shown`, so the caller must keep the two in step.
 */
import type { PatientChangeItem } from '@orvane/application';
import type { PatientDetails } from '@orvane/domain';
import { Table, Td, Th } from '@orvane/ui-kit';
import { birthText, PATIENT_FIELDS } from './patient-text.ts';
import type { CurrentVersion } from './use-server-version-of-patient.ts';

const NONE = '—';

/**
 * The date of birth has its own wording. Other fields are shown as they are, with a dash for null;
 * an empty text would stay empty.
 */
const textOf = (details: PatientDetails, field: keyof PatientDetails): string =>
  field === 'birth' ? birthText(details.birth) : (details[field] ?? NONE);

type VersionsProps = { change: PatientChangeItem; current: CurrentVersion; shown: PatientDetails | null };

/** Shows two versions of a patient's details side by side: the change that the server refused, and the current version. */
export function Versions({ change, current, shown }: VersionsProps) {
  return (
    <Table aria-label="Versions" className="table-fixed">
      <thead>
        <tr>
          <Th scope="col" className="w-28 align-top">
            <span className="sr-only">Field</span>
          </Th>
          <VersionHead name="This change" from={`Written by ${change.author}`} />
          <VersionHead name="Current version" from={sourceOf(current, change)} />
        </tr>
      </thead>
      <tbody>
        {PATIENT_FIELDS.map(([field, label]) => {
          const [mine, theirs] = [textOf(change.mine, field), shown ? textOf(shown, field) : NONE];
          // Without a version to compare, the right column has only dashes and no row is marked.
          // Otherwise a phone of null against "98470 12345" differs, while null on both sides
          // gives two equal dashes.
          const differs = shown !== null && mine !== theirs;
          return (
            <tr key={field}>
              <Th scope="row" className="border-t border-b-0 align-top">
                {label}
                {differs && <span className="block text-tiny text-late">Differs</span>}
              </Th>
              {[mine, theirs].map((value, index) => (
                <Td
                  key={index === 0 ? 'mine' : 'theirs'}
                  strong={differs}
                  className="align-top wrap-anywhere whitespace-pre-line"
                >
                  {value}
                </Td>
              ))}
            </tr>
          );
        })}
      </tbody>
    </Table>
  );
}

const VersionHead = ({ name, from }: { name: string; from: string }) => (
  <Th scope="col" className="align-top whitespace-normal!">
    <span className="block text-body text-ink">{name}</span>
    <span className="block font-normal">{from}</span>
  </Th>
);

/**
 * Says where the right column comes from. A patient unknown to the server is called never saved
 * only if the change is a registration; for other changes the text says just that nothing is
 * available.
 */
function sourceOf(current: CurrentVersion, { isRegistration }: PatientChangeItem): string {
  switch (current.known) {
    case 'never-saved':
      return isRegistration ? 'This patient was never saved on the server' : 'Not available from the server';
    case 'server':
      return current.changedBy === null ? 'On the server now' : `Last changed by ${current.changedBy}`;
    case 'saved':
      return 'Saved on this computer; may be out of date';
  }
}
