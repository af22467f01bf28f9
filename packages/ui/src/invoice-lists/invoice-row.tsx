import type { MailboxItem } from '@orvane/ui-kit';
import { NameInRow } from '../look/name-in-row.tsx';
import { differenceText, findDifferences, type PatientInList } from '../patients/namesakes.ts';
import { joinWithDots } from '../words/join-with-dots.ts';

/** An invoice in a list. The patient is null if this computer has the invoice, but not yet the patient's record. */
export type InvoiceRow = MailboxItem & { patient: PatientInList | null };

/**
 * If patients in the list have the same name, adds their age and sex to their rows. If these are the same too, also adds the phone
 * number.
 */
export function tellNamesakesApart<Row extends InvoiceRow>(rows: readonly Row[]): Row[] {
  const differences = findDifferences(rows.map(({ patient }) => patient));
  return rows.map(row => {
    const title = titleWithEnd(row);
    const difference = row.patient && differences.get(row.patient.id);
    if (!difference) return { ...row, title };
    const { ageAndSex, phone } = difference;
    return {
      ...row,
      label: joinWithDots(row.label, differenceText(difference)),
      title: (
        <span className="flex items-baseline gap-1.5">
          <span className="min-w-0 truncate">{title}</span>
          <span className="shrink-0 text-small font-normal text-muted">{ageAndSex}</span>
        </span>
      ),
      detail: phone ? (
        <>
          {phone} · {row.detail}
        </>
      ) : (
        row.detail
      ),
    };
  });
}

const titleWithEnd = ({ title }: InvoiceRow) => (typeof title === 'string' ? <NameInRow name={title} /> : title);
