import { ageOn, byInstant, type PatientState } from '@orvane/domain';
import type { HistoryPage, PatientHistory, VisitsElsewhere, WorkInvoiceInput } from '../../store/index.ts';
import { workInvoice } from './work-invoice-line.ts';

/**
 * Returns the patient with one page of their invoices, newest first. If `openId` is given, only invoices placed before that
 * invoice are listed. Returns null if `inputs` doesn't contain the invoice `openId`. The last parameter says which
 * visits this computer doesn't have.
 */
export function patientHistoryOf(
  patient: PatientState | null,
  inputs: readonly WorkInvoiceInput[],
  openId: string | null,
  { today, limit, offset, ...at }: HistoryPage,
  { earliestPlacedAt, removed, mayHaveUnknownVisits }: VisitsElsewhere,
): PatientHistory | null {
  const open = inputs.find(({ patientInvoice }) => patientInvoice.id === openId);
  if (openId !== null && !open) return null;
  const before = open ? Date.parse(open.patientInvoice.placedAt) : Number.POSITIVE_INFINITY;

  const kept = inputs
    .map(input => ({ labBusinessDay: input.patientInvoice.labBusinessDay, line: workInvoice(input, at) }))
    .filter(({ line }) => !line.cancelled)
    .sort(byInstant(({ line }) => line.placedAt));
  const earlier = kept
    .map(({ line }) => line)
    .filter(({ placedAt, tests }) => Date.parse(placedAt) < before && tests.length > 0)
    .reverse();
  const oldest = Date.parse(kept[0]?.line.placedAt ?? '9999-12-31');
  const days = new Set(kept.map(({ labBusinessDay }) => labBusinessDay));
  const removedDays = removed ? [removed.firstDay, removed.lastDay] : [];
  const [firstVisitDay = null] = mayHaveUnknownVisits ? [] : [...days, ...removedDays].sort();
  // A removed visit may have returned to this computer, for example because one of its results was corrected later.
  const isOlderOnServer =
    removedDays.some(day => !days.has(day)) || (earliestPlacedAt !== null && Date.parse(earliestPlacedAt) < oldest);

  return {
    patient: patient && {
      id: patient.id,
      name: patient.name,
      sex: patient.sex,
      age: ageOn(patient.birth, today),
      birthYear: patient.birth.year,
      phone: patient.phone,
      address: patient.address,
      firstVisitDay,
      visits: kept.length,
    },
    earlier: earlier.slice(offset, offset + limit),
    total: earlier.length,
    owing: kept
      .filter(({ line }) => line.balanceDuePaise > 0)
      .map(({ line: { dayNumber, balanceDuePaise } }) => ({ dayNumber, balanceDuePaise }))
      .reverse(),
    olderOnServer: isOlderOnServer || (mayHaveUnknownVisits ? null : false),
  };
}
