import type { ListedPatient, PatientHistory } from '@orvane/application';
import { parseDay } from '@orvane/domain';
import { Button, MainActions, RecordCard } from '@orvane/ui-kit';
import { sexLabel, shortAge } from '../../patients/patient-text.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees } from '../../words/money-text.ts';
import { shortMonthAndYear } from '../../words/time-text.ts';

type PatientCardProps = {
  patient: ListedPatient;
  /** The visits that have been read so far. */
  record: PatientHistory | null;
  onEdit: (() => void) | undefined;
  onNewInvoice: (() => void) | undefined;
  /** True while the patient's details are being edited. "Save" is then the primary button, so "New invoice" isn't. */
  isEditing: boolean;
  disabled: boolean;
};

/**
 * The buttons "Edit patient" and "New invoice" are disabled while a search is running. They turn grey only after a delay, so that
 * they don't flicker with each typed letter.
 */
const LOOKS_OFF_LATER = 'disabled:transition-all disabled:delay-300';

export function PatientCard({ patient, record, onEdit, onNewInvoice, isEditing, disabled }: PatientCardProps) {
  const { name, age, sex, phone, address } = patient;
  const since = record?.patient?.firstVisitDay;
  const owed = owedText(record?.owing ?? []);
  const hasActions = onEdit !== undefined || onNewInvoice !== undefined;
  return (
    <RecordCard
      label="Patient"
      title={name}
      line={joinWithDots(shortAge(age), sexLabel(sex), since && `since ${shortMonthAndYear(parseDay(since))}`)}
      facts={[
        { label: 'Phone', value: phone || '—' },
        { label: 'Address', value: address || '—' },
      ]}
      actions={
        (hasActions || owed) && (
          <div className="grid justify-items-start gap-1.5">
            {hasActions && (
              <MainActions layout="row">
                {onEdit && (
                  <Button size="sm" disabled={disabled} onClick={onEdit} className={LOOKS_OFF_LATER}>
                    Edit patient
                  </Button>
                )}
                {onNewInvoice && (
                  <Button
                    size="sm"
                    variant={isEditing ? 'default' : 'primary'}
                    disabled={disabled}
                    onClick={onNewInvoice}
                    className={LOOKS_OFF_LATER}
                  >
                    New invoice
                  </Button>
                )}
              </MainActions>
            )}
            {owed && <p className="text-small font-semibold text-warn">{owed}</p>}
          </div>
        )
      }
    />
  );
}

/**
 * Returns what a patient owes, such as "Owes ₹350 on R1-007", or null. If a client, such as a hospital, pays an invoice, the
 * patient doesn't owe it.
 */
export function owedText(owing: PatientHistory['owing']): string | null {
  const [first] = owing;
  if (!first) return null;
  const paise = owing.reduce((sum, { balanceDuePaise }) => sum + balanceDuePaise, 0);
  return `Owes ${formatRupees(paise)} on ${owing.length === 1 ? first.dayNumber : `${owing.length} invoices`}`;
}
