/*
 * Answers the administration requests for staff, roles, settings, signatories and the audit log.
 * The audit log is read through `core`, while the other rows use `onServer`, which combines a
 * payload schema and a list of permissions with a function that receives the server and a token. A
 * save request covers both new and existing records, and the presence of an `id` decides which
 * server method is called.
 */
import { labLogoRequestSchema, settingsRequestSchema, staffAddToLabRequestSchema } from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import type { admin } from '@orvane/requests';
import {
  createLoginSchema,
  listAuditSchema,
  savePatientInvoiceReportSignatorySchema,
  saveStaffRoleSchema,
  saveStaffSchema,
} from './payloads/admin.ts';
import { idSchema, noPayload, reasonSchema } from './payloads/shared.ts';
import { onServer, patient, type Rows } from './row.ts';

/**
 * These are lists of permissions, so they can be joined with a spread. `listStaffRoles` does that
 * to admit more people than may change the roles.
 */
const { settings, staff, staffRoles } = PERMISSION_SETS;

export const adminRows: Rows<typeof admin> = {
  listAudit: patient(listAuditSchema, 'audit-log.view', 'read', (query, core) => core.listAudit(query)),

  listStaff: onServer(noPayload, staff, (server, token) => server.listStaff(token)),
  saveStaff: onServer(saveStaffSchema, staff, (server, token, person) => {
    // The test is for the key, not its value: a payload with `id: undefined` would count as an
    // existing person. It also narrows the type, so that `id` can be taken out below.
    if (!('id' in person)) return server.createStaff(token, person);
    // The `id` travels as its own argument and must not be among the changes. A payload of `id`
    // and two other fields becomes the `id` plus an object with those two fields.
    const { id, ...changes } = person;
    return server.updateStaff(token, id, changes);
  }),
  deactivateStaff: onServer(reasonSchema, staff, (server, token, { id, reason }) => server.deactivateStaff(token, id, reason)),
  reactivateStaff: onServer(reasonSchema, staff, (server, token, { id, reason }) => server.reactivateStaff(token, id, reason)),
  createLogin: onServer(createLoginSchema, staff, (server, token, { id, ...login }) => server.createLogin(token, id, login)),
  resetPassword: onServer(reasonSchema, staff, (server, token, { id, reason }) => server.resetPassword(token, id, reason)),
  addStaffToLab: onServer(staffAddToLabRequestSchema, staff, (server, token, person) => server.addStaffToLab(token, person)),
  removeStaffFromLab: onServer(idSchema, staff, (server, token, { id }) => server.removeStaffFromLab(token, id)),

  // The staff screen also shows the roles, so people who manage staff may list them.
  listStaffRoles: onServer(noPayload, [...staffRoles, ...staff], (server, token) => server.listStaffRoles(token)),
  saveStaffRole: onServer(saveStaffRoleSchema, staffRoles, (server, token, role) => {
    // The same choice as in `saveStaff`, but guarded by `staffRoles` alone. The wider list of
    // `listStaffRoles` gives no right to save or delete a role.
    if (!('id' in role)) return server.createRole(token, role);
    const { id, ...changes } = role;
    return server.updateStaffRole(token, id, changes);
  }),
  deleteStaffRole: onServer(idSchema, staffRoles, (server, token, { id }) => server.deleteStaffRole(token, id)),

  getSettings: onServer(noPayload, settings, (server, token) => server.getSettings(token)),
  saveSettings: onServer(settingsRequestSchema, settings, (server, token, changes) => server.saveSettings(token, changes)),
  setLabLogo: onServer(labLogoRequestSchema, settings, (server, token, { image }) => server.setLabLogo(token, image)),
  listPatientInvoiceReportSignatories: onServer(noPayload, settings, (server, token) =>
    server.listPatientInvoiceReportSignatories(token),
  ),
  listPatientInvoiceReportSignatoryStaff: onServer(noPayload, settings, (server, token) =>
    server.listPatientInvoiceReportSignatoryStaff(token),
  ),
  savePatientInvoiceReportSignatory: onServer(savePatientInvoiceReportSignatorySchema, settings, (server, token, signatory) => {
    // Signatories belong to the settings permissions, as do both lists that go with them. Choosing
    // a signatory from the staff therefore doesn't depend on the permissions for managing staff.
    if (!('id' in signatory)) return server.createPatientInvoiceReportSignatory(token, signatory);
    const { id, ...changes } = signatory;
    return server.updatePatientInvoiceReportSignatory(token, id, changes);
  }),
};
