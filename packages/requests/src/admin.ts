/*
 * Defines the requests with which staff, staff roles, lab settings, the audit list and report
 * signatories are managed. An entry turns the caller's arguments into one payload object, either
 * through a small function or by taking a ready object with `singleArgument`. The types given to
 * `answers` exist only while compiling, so they don't check a reply when the program runs.
 */
import type {
  AuditPage,
  AuditQuery,
  Image,
  PasswordResetResponse,
  PatientInvoiceReportSignatoryCreateRequest,
  PatientInvoiceReportSignatoryStaff,
  PatientInvoiceReportSignatorySummary,
  PatientInvoiceReportSignatoryUpdateRequest,
  SettingsRequest,
  SettingsResponse,
  StaffRoleCreateRequest,
  StaffRoleSummary,
  StaffRoleUpdateRequest,
  StaffSummary,
  StaffUpdateRequest,
} from '@orvane/contracts';
import { request, singleArgument, withoutPayload } from './request.ts';

/**
 * Serves the requests that need nothing but an id. For "r1", the payload is `{ id: 'r1' }`.
 */
const id = (id: string) => ({ id });
/**
 * Both arguments are strings, so the compiler doesn't notice if a caller swaps them. The id comes
 * first.
 */
const withReason = (id: string, reason: string) => ({ id, reason });

/**
 * The type of `saveStaff` demands a name or an id, so a change that has neither doesn't compile.
 * Saving a role or a signatory likewise takes either the content for creating one or an update
 * with its id. `setLabLogo` sends `{ image: null }` for null, so the key is still there.
 */
export const admin = {
  listAudit: request('admin:listAudit', singleArgument<Partial<AuditQuery>>).answers<AuditPage>(),
  listStaff: request('admin:listStaff', withoutPayload).answers<StaffSummary[]>(),
  saveStaff: request(
    'admin:saveStaff',
    // If `staffRoleIds` is missing, the server doesn't change the person's roles.
    singleArgument<StaffUpdateRequest & ({ name: string } | { id: string })>,
  ).answers<StaffSummary>(),
  deactivateStaff: request('admin:deactivateStaff', withReason),
  reactivateStaff: request('admin:reactivateStaff', withReason),
  createLogin: request('admin:createLogin', (id: string, username: string, password: string) => ({
    id,
    username,
    password,
  })).answers<StaffSummary>(),
  resetPassword: request('admin:resetPassword', withReason).answers<PasswordResetResponse>(),
  addStaffToLab: request('admin:addStaffToLab', (username: string, staffRoleIds: string[]) => ({
    username,
    staffRoleIds,
  })).answers<StaffSummary>(),
  removeStaffFromLab: request('admin:removeStaffFromLab', id),
  listStaffRoles: request('admin:listStaffRoles', withoutPayload).answers<StaffRoleSummary[]>(),
  saveStaffRole: request(
    'admin:saveStaffRole',
    singleArgument<StaffRoleCreateRequest | (StaffRoleUpdateRequest & { id: string })>,
  ).answers<StaffRoleSummary>(),
  deleteStaffRole: request('admin:deleteStaffRole', id),
  getSettings: request('admin:getSettings', withoutPayload).answers<SettingsResponse>(),
  saveSettings: request('admin:saveSettings', singleArgument<SettingsRequest>).answers<SettingsResponse>(),
  setLabLogo: request('admin:setLabLogo', (image: Image | null) => ({ image })).answers<SettingsResponse>(),
  listPatientInvoiceReportSignatories: request('admin:listPatientInvoiceReportSignatories', withoutPayload).answers<
    PatientInvoiceReportSignatorySummary[]
  >(),
  listPatientInvoiceReportSignatoryStaff: request('admin:listPatientInvoiceReportSignatoryStaff', withoutPayload).answers<
    PatientInvoiceReportSignatoryStaff[]
  >(),
  savePatientInvoiceReportSignatory: request(
    'admin:savePatientInvoiceReportSignatory',
    singleArgument<PatientInvoiceReportSignatoryCreateRequest | (PatientInvoiceReportSignatoryUpdateRequest & { id: string })>,
  ).answers<PatientInvoiceReportSignatorySummary>(),
};
