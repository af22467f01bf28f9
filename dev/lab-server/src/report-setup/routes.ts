// The routes for report settings. `setLetterheadImage` changes the plain letterhead, which is printed until the lab uses one of
// its own designs.
import {
  type ApprovalModeRequest,
  approvalModeRequestSchema,
  type LetterheadImageRequest,
  letterheadImageRequestSchema,
  type PatientInvoiceReportDepartmentSignatoriesRequest,
  patientInvoiceReportDepartmentSignatoriesRequestSchema,
  type ReportSetup,
} from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import { findChangedFields } from '../audit.ts';
import { storePicture } from '../pictures.ts';
import { conflict, known } from '../refusal.ts';
import { type Ask, get, noInput, put, type Route } from '../routes.ts';
import { reportSetup } from '../snapshots.ts';
import { letterheadRoutes } from './letterheads.ts';
import { signatoryRoutes } from './signatories.ts';

const { settings } = PERMISSION_SETS;

export const reportSetupRoutes: Route[] = [
  get('/report-setup', settings, noInput, ({ lab }) => reportSetup(lab)),
  put('/report-setup/approval-mode', settings, approvalModeRequestSchema, setApprovalMode),
  put(
    '/report-setup/departments/:departmentCode/patient-invoice-report-signatories',
    settings,
    patientInvoiceReportDepartmentSignatoriesRequestSchema,
    setDepartmentSignatories,
  ),
  put('/report-setup/letterhead-image', settings, letterheadImageRequestSchema, setLetterheadImage),
  ...signatoryRoutes,
  ...letterheadRoutes,
];

/**
 * The reply is built after `change` has run, so that it shows the mode just set and not the
 * previous one.
 */
function setApprovalMode({ lab, change }: Ask, { mode }: ApprovalModeRequest): ReportSetup {
  // Both sides use the key `approvalMode`, so the old and new values are compared as one field.
  // The result is spread into the audit note.
  const changed = findChangedFields({ approvalMode: lab.setup.approvalMode }, { approvalMode: mode });
  change({ action: 'report-setup.approval-mode-changed', targetId: lab.id, ...changed }, { approvalMode: mode });
  return reportSetup(lab);
}

/** Sets which staff members sign the reports of a department. Their signatures are printed in the order of the list. */
function setDepartmentSignatories(
  { lab, param, change }: Ask<'departmentCode'>,
  { patientInvoiceReportSignatoryIds: ids }: PatientInvoiceReportDepartmentSignatoriesRequest,
): ReportSetup {
  // `departmentSignatories` maps a department code to a list of signatory ids. `signatories` holds
  // the rows that these ids refer to.
  const { departmentSignatories, signatories } = lab.setup;
  const department = lab.company.departments.find(({ code }) => code === param('departmentCode'));
  if (!department) throw conflict('UNKNOWN_DEPARTMENT');
  // Takes two lookups for each id: from the signatory to the staff member, then from the staff
  // member to the name. The order of the ids is kept, so a mere reordering also shows in the note.
  const namesOf = (listed: readonly string[]) => listed.map(id => known(lab.company.people, known(signatories, id).staffId).name);
  // A department that has no list yet counts as one with an empty list.
  const before = { signatories: namesOf(departmentSignatories[department.code] ?? []) };
  const note = {
    action: 'department.signatories-changed',
    targetId: department.code,
    before,
    after: { signatories: namesOf(ids) },
  };
  // The spread keeps the lists of the other departments. With { HAEM: [a], BIO: [b] } stored,
  // sending [c, a] for BIO gives { HAEM: [a], BIO: [c, a] }.
  change(note, { departmentSignatories: { ...departmentSignatories, [department.code]: ids } });
  return reportSetup(lab);
}

function setLetterheadImage({ lab, change }: Ask, { slot, image }: LetterheadImageRequest): ReportSetup {
  const { letterheadImages, pictures } = lab.setup;
  // Without an image the slot gets a null id and `pictures` is passed on as it was. Clearing a
  // slot therefore removes only the reference, not the stored picture.
  const added = image ? storePicture(pictures, image) : { id: null, pictures };
  const action = image ? 'letterhead-image.set' : 'letterhead-image.cleared';
  // The slot's id and the picture go into the same change, so the slot doesn't refer to a picture
  // that isn't stored yet. Other slots keep their ids.
  const parts = { letterheadImages: { ...letterheadImages, [slot]: added.id }, pictures: added.pictures };
  change({ action, targetId: lab.id, after: { slot } }, parts);
  return reportSetup(lab);
}
