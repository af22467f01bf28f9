import type { Company, CompanyAdminCreateRequest, CompanyLab, LabChoice, PasswordResetResponse } from '@orvane/contracts';
import { itself, nothing, request } from './request.ts';

export const company = {
  listLabs: request('company:listLabs', nothing).answers<LabChoice[]>(),
  pickLab: request('company:pickLab', (labId: string) => ({ labId })),
  getCompany: request('company:getCompany', nothing).answers<Company>(),
  createLab: request('company:createLab', (name: string) => ({ name })).answers<CompanyLab>(),
  renameLab: request('company:renameLab', (id: string, name: string) => ({ id, name })).answers<CompanyLab>(),
  addCompanyAdmin: request('company:addCompanyAdmin', itself<CompanyAdminCreateRequest>).answers<PasswordResetResponse>(),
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
