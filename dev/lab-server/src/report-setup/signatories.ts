// The routes for the people who sign reports. Their names are taken from the staff list.
import { randomUUID } from 'node:crypto';
import {
  type PatientInvoiceReportSignatoryStaff,
  type PatientInvoiceReportSignatorySummary,
  type PatientInvoiceReportSignatoryUpdateRequest,
  patientInvoiceReportSignatoryCreateRequestSchema,
  patientInvoiceReportSignatoryUpdateRequestSchema,
} from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import { findChangedFields } from '../audit.ts';
import type { Lab } from '../lab.ts';
import { mayWorkAt, workEndedAt } from '../people.ts';
import { storePicture } from '../pictures.ts';
import { conflict, known, notFound } from '../refusal.ts';
import { type Ask, get, noInput, patch, post, type Route } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import type { Signatory } from '../setup.ts';

const { settings } = PERMISSION_SETS;

export const signatoryRoutes: Route[] = [
  get('/patient-invoice-report-signatories', settings, noInput, ({ lab }) =>
    inOrder(lab.setup.signatories).map(one => summary(lab, one)),
  ),
  get('/patient-invoice-report-signatories/staff', settings, noInput, ({ lab }) => staffToPick(lab)),
  post('/patient-invoice-report-signatories', settings, patientInvoiceReportSignatoryCreateRequestSchema, (ask, sent) =>
    save(ask, null, sent),
  ),
  patch('/patient-invoice-report-signatories/:id', settings, patientInvoiceReportSignatoryUpdateRequestSchema, (ask, sent) =>
    save(ask, known(ask.lab.setup.signatories, ask.param('id')), sent),
  ),
];

/**
 * Sorts a copy, because `sort` works in place and would reorder the lab's stored list.
 */
const inOrder = (signatories: readonly Signatory[]): Signatory[] => [...signatories].sort((a, b) => a.sortOrder - b.sortOrder);

/**
 * The id of the signature picture is left out of the reply, which tells only whether there is a
 * signature and of what type. An id without a stored picture counts as no signature.
 */
function summary(lab: Lab, signatory: Signatory): PatientInvoiceReportSignatorySummary {
  const { signatureAssetId, ...shown } = signatory;
  const person = known(lab.company.people, signatory.staffId);
  const signature = signatureAssetId ? lab.setup.pictures[signatureAssetId] : undefined;
  return {
    ...shown,
    name: person.name,
    staffDeactivated: workEndedAt(person, lab.id) !== null,
    hasSignature: signature !== undefined,
    signatureType: signature?.type ?? null,
  };
}

/**
 * Deactivated people stay in the list with `active` set to false. `checkMaySign` uses the same
 * list but also requires `active`.
 */
const staffToPick = (lab: Lab): PatientInvoiceReportSignatoryStaff[] =>
  lab.company.people
    .filter(person => mayWorkAt(person, lab.id))
    .map(({ id, name, deactivatedAt }) => ({ id, name, active: !deactivatedAt }))
    .sort((a, b) => a.name.localeCompare(b.name));

/**
 * Creates a signatory if `held` is null, and otherwise updates `held`. A `staffId` that isn't sent
 * falls back to the held one.
 */
function save(
  { lab, change }: Pick<Ask, 'lab' | 'change'>,
  held: Signatory | null,
  { staffId = held?.staffId ?? '', signature, retired, ...sent }: PatientInvoiceReportSignatoryUpdateRequest,
): PatientInvoiceReportSignatorySummary {
  const { signatories, pictures } = lab.setup;
  // The check runs only if the person changes. A signatory whose staff member was deactivated
  // later can thus still be edited or retired, and an unchanged person doesn't conflict with their
  // own row.
  if (staffId !== held?.staffId) checkMaySign(lab, staffId);
  // A new signatory goes to the end: orders 1, 2 and 5 give 6, and an empty list gives 1.
  const last = inOrder(signatories).at(-1)?.sortOrder ?? 0;
  const fresh: Signatory = {
    id: randomUUID(),
    staffId,
    qualifications: null,
    signatureAssetId: null,
    sortOrder: last + 1,
    retiredAt: null,
  };
  // A null signature and one that wasn't sent look the same here. The next step tells them apart:
  // null clears the signature, undefined keeps the held one.
  const signed = signature ? storePicture(pictures, signature) : { id: null, pictures };
  // Later spreads win, so the held id and sort order replace the fresh ones on an update. Retiring
  // someone who is already retired keeps the first `retiredAt`, and `retired: false` clears it.
  const saved: Signatory = {
    ...fresh,
    ...held,
    ...sent,
    staffId,
    ...(signature !== undefined && { signatureAssetId: signed.id }),
    ...(retired !== undefined && { retiredAt: retired ? (held?.retiredAt ?? lab.now()) : null }),
  };
  const action = held ? 'report-signatory.saved' : 'report-signatory.created';
  const note = { action, targetId: saved.id, ...findChangedFields(held, saved) };
  change(note, { signatories: replaceRow(signatories, saved), pictures: signed.pictures });
  // Must follow `change`, because `summary` looks up the signature in the lab's stored pictures.
  return summary(lab, saved);
}

function checkMaySign(lab: Lab, staffId: string): void {
  if (!staffToPick(lab).some(({ id, active }) => id === staffId && active)) throw notFound();
  // Retired signatories count too, so a person has to be brought back through the existing row
  // instead of getting a second one.
  if (lab.setup.signatories.some(one => one.staffId === staffId)) throw conflict('STAFF_ALREADY_SIGNS');
}
