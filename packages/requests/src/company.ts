/*
 * Defines the requests for choosing, creating and renaming labs and for managing company admins,
 * with functions that turn the arguments into named payload fields.
 */
import type { Company, CompanyAdminCreateRequest, CompanyLab, LabChoice, PasswordResetResponse } from '@orvane/contracts';
import { request, singleArgument, withoutPayload } from './request.ts';

/**
 * `setCompanyAdminActive` serves both directions: `active` tells which one, and a reason is needed
 * for both. Creating or renaming a lab answers with that one `CompanyLab`, while `getCompany`
 * reads the whole company.
 */
export const company = {
  listLabs: request('company:listLabs', withoutPayload).answers<LabChoice[]>(),
  pickLab: request('company:pickLab', (labId: string) => ({ labId })),
  getCompany: request('company:getCompany', withoutPayload).answers<Company>(),
  createLab: request('company:createLab', (name: string) => ({ name })).answers<CompanyLab>(),
  renameLab: request('company:renameLab', (id: string, name: string) => ({ id, name })).answers<CompanyLab>(),
  addCompanyAdmin: request('company:addCompanyAdmin', singleArgument<CompanyAdminCreateRequest>).answers<PasswordResetResponse>(),
  resetCompanyAdminPassword: request('company:resetCompanyAdminPassword', (staffId: string, reason: string) => ({
    staffId,
    reason,
  })).answers<PasswordResetResponse>(),
  setCompanyAdminActive: request('company:setCompanyAdminActive', (staffId: string, active: boolean, reason: string) => ({
    staffId,
    active,
    reason,
  })),
};
