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
import { itself, nothing, request } from './request.ts';

const id = (id: string) => ({ id });
const withReason = (id: string, reason: string) => ({ id, reason });

export const admin = {
  listAudit: request('admin:listAudit', itself<Partial<AuditQuery>>).answers<AuditPage>(),
  listStaff: request('admin:listStaff', nothing).answers<StaffSummary[]>(),
  saveStaff: request(
    'admin:saveStaff',
    // The server keeps the person's roles if the request doesn't contain any.
    itself<StaffUpdateRequest & ({ name: string } | { id: string })>,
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
  listStaffRoles: request('admin:listStaffRoles', nothing).answers<StaffRoleSummary[]>(),
  saveStaffRole: request(
    'admin:saveStaffRole',
    itself<StaffRoleCreateRequest | (StaffRoleUpdateRequest & { id: string })>,
  ).answers<StaffRoleSummary>(),
  deleteStaffRole: request('admin:deleteStaffRole', id),
  getSettings: request('admin:getSettings', nothing).answers<SettingsResponse>(),
  saveSettings: request('admin:saveSettings', itself<SettingsRequest>).answers<SettingsResponse>(),
  setLabLogo: request('admin:setLabLogo', (image: Image | null) => ({ image })).answers<SettingsResponse>(),
  listPatientInvoiceReportSignatories: request('admin:listPatientInvoiceReportSignatories', nothing).answers<
    PatientInvoiceReportSignatorySummary[]
  >(),
  listPatientInvoiceReportSignatoryStaff: request('admin:listPatientInvoiceReportSignatoryStaff', nothing).answers<
    PatientInvoiceReportSignatoryStaff[]
  >(),
  savePatientInvoiceReportSignatory: request(
    'admin:savePatientInvoiceReportSignatory',
    itself<PatientInvoiceReportSignatoryCreateRequest | (PatientInvoiceReportSignatoryUpdateRequest & { id: string })>,
  ).answers<PatientInvoiceReportSignatorySummary>(),
};
