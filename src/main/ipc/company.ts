/*
 * Answers the requests about a company, its labs and its administrators. Rows wrapped in
 * `companyAdmin` make one server call through `core.admin`, which supplies the server and the
 * token. Listing and picking labs go to this computer's session instead.
 */
import { companyAdminCreateRequestSchema, labCreateRequestSchema } from '@orvane/contracts';
import type { company } from '@orvane/requests';
import { companyAdminActiveSchema, companyAdminReasonSchema, labRenameSchema, pickLabSchema } from './payloads/company.ts';
import { noPayload } from './payloads/shared.ts';
import { admin, companyAdmin, labComputer, type Rows } from './row.ts';

/**
 * `listLabs` names its own permissions, because people who manage staff or lab computers need the
 * labs too. The payloads are unpacked into positional arguments, so their order matters: a
 * `staffId` of "a", `active` false and a reason "left" become `setCompanyAdminActive(token, 'a',
 * false, 'left')`.
 */
export const companyRows: Rows<typeof company> = {
  listLabs: admin(noPayload, ['staff.manage', 'lab-computers.manage'], (_, core) => core.session.labs()),
  pickLab: labComputer(pickLabSchema, ({ labId }, core) => core.session.pickLab(labId)),
  getCompany: companyAdmin(noPayload, (_, core) => core.admin((server, token) => server.getCompany(token))),
  createLab: companyAdmin(labCreateRequestSchema, ({ name }, core) =>
    core.admin((server, token) => server.createLab(token, name)),
  ),
  renameLab: companyAdmin(labRenameSchema, ({ id, name }, core) =>
    core.admin((server, token) => server.renameLab(token, id, name)),
  ),
  addCompanyAdmin: companyAdmin(companyAdminCreateRequestSchema, (person, core) =>
    core.admin((server, token) => server.addCompanyAdmin(token, person)),
  ),
  resetCompanyAdminPassword: companyAdmin(companyAdminReasonSchema, ({ staffId, reason }, core) =>
    core.admin((server, token) => server.resetCompanyAdminPassword(token, staffId, reason)),
  ),
  setCompanyAdminActive: companyAdmin(companyAdminActiveSchema, ({ staffId, active, reason }, core) =>
    core.admin((server, token) => server.setCompanyAdminActive(token, staffId, active, reason)),
  ),
};
