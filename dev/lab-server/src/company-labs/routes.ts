// The routes for managing the company's labs and administrators. Only company administrators may use them; no role in a lab gives
// access.
import { randomUUID } from 'node:crypto';
import {
  type Company,
  type CompanyAdminCreateRequest,
  type CompanyLab,
  companyAdminCreateRequestSchema,
  type LabCreateRequest,
  labCreateRequestSchema,
  type PasswordResetResponse,
  type ReasonRequest,
  reasonRequestSchema,
} from '@orvane/contracts';
import { findChangedFields } from '../audit.ts';
import { emptyLab } from '../empty-lab.ts';
import type { Person } from '../people.ts';
import { conflict, known, notFound } from '../refusal.ts';
import { type Ask, get, noInput, post, put, type Route } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import { hashSecret, newPassword } from '../secrets.ts';
import { checkUsernameIsFree } from '../staff/staff.ts';

export const companyRoutes: Route[] = [
  get('/company', 'company-admin', noInput, describe),
  post('/company/labs', 'company-admin', labCreateRequestSchema, createLab),
  put('/company/labs/:id', 'company-admin', labCreateRequestSchema, renameLab),
  post('/company/company-admins', 'company-admin', companyAdminCreateRequestSchema, addAdmin),
  post('/company/company-admins/:staffId/password', 'company-admin', reasonRequestSchema, resetPassword),
  post('/company/company-admins/:staffId/deactivate', 'company-admin', reasonRequestSchema, deactivate),
  post('/company/company-admins/:staffId/reactivate', 'company-admin', reasonRequestSchema, reactivate),
];

/**
 * Deactivated administrators are included, so they can be listed and reactivated.
 */
const adminsOf = (ask: Pick<Ask, 'company'>): Person[] => ask.company.setup.people.filter(({ companyAdmin }) => companyAdmin);

function describe({ company, person }: Ask): Company {
  return {
    labs: company.labs.map(({ setup }) => setup.lab),
    companyAdmins: adminsOf({ company }).map(({ id, name, title, login, deactivatedAt }) => ({
      staffId: id,
      name,
      title,
      username: login?.username ?? '',
      active: !deactivatedAt,
      you: id === person.id,
    })),
  };
}

function createLab({ company, change }: Ask, { name }: LabCreateRequest): CompanyLab {
  // `addLab` saves the new lab itself. The following `change` therefore has no setup parts and
  // only records the action.
  const { lab } = company.addLab(emptyLab({ id: randomUUID(), name })).setup;
  change({ action: 'lab.created', targetId: lab.id, after: { name } }, {});
  return lab;
}

function renameLab({ company, param, change }: Ask<'id'>, { name }: LabCreateRequest): CompanyLab {
  const renamed = company.lab(param('id'));
  if (!renamed) throw notFound();
  // The old details are read before the new name is set, so that the audit entry can compare both.
  const { lab } = renamed.setup;
  // The name is set on the lab from the path, which needn't be the lab that the request is made
  // in.
  renamed.set('lab', { ...lab, name });
  change({ action: 'lab.renamed', targetId: lab.id, ...findChangedFields(lab, { ...lab, name }) }, {});
  return renamed.setup.lab;
}

function addAdmin({ lab, change }: Ask, { name, title = null, username }: CompanyAdminCreateRequest): PasswordResetResponse {
  const { people } = lab.company;
  // The username is checked against all people of the company, not just the administrators,
  // because they share one list.
  checkUsernameIsFree(people, username);
  // The plain password exists only in this answer. The stored login holds its hash, and
  // `mustChange` marks the password as temporary. The audit entry contains neither.
  const temporaryPassword = newPassword();
  const added: Person = {
    id: randomUUID(),
    name,
    title,
    deactivatedAt: null,
    companyAdmin: true,
    login: { username, password: hashSecret(temporaryPassword), mustChange: true },
    worksAt: [],
  };
  change({ action: 'staff.created', targetId: added.id, after: { name, title, username } }, { people: [...people, added] });
  return { temporaryPassword };
}

/**
 * Returns the administrator with the requested id. Throws for the user's own id, so that the user always remains as an active
 * administrator.
 */
function anotherAdmin(ask: Ask<'staffId'>): Person {
  // Searching only among administrators means that the id of any other staff member is refused as
  // unknown.
  const held = known(adminsOf(ask), ask.param('staffId'));
  if (held.id === ask.person.id) throw conflict('OWN_ACCESS');
  return held;
}

/**
 * Replaces the person in the company's list and records the action with its reason in one
 * `change`. The callers pass a complete person, so fields they don't alter must be copied from the
 * held one.
 */
function save({ lab, change }: Ask<'staffId'>, action: string, admin: Person, { reason }: ReasonRequest): void {
  change({ action, targetId: admin.id, reason }, { people: replaceRow(lab.company.people, admin) });
}

function resetPassword(ask: Ask<'staffId'>, sent: ReasonRequest): PasswordResetResponse {
  const held = anotherAdmin(ask);
  const temporaryPassword = newPassword();
  const login = held.login && { ...held.login, password: hashSecret(temporaryPassword), mustChange: true };
  save(ask, 'staff.password-reset', { ...held, login }, sent);
  // Sessions end after the new password is saved. If saving throws, the administrator stays signed
  // in with the old password.
  ask.company.sessions.end(held.id);
  return { temporaryPassword };
}

function deactivate(ask: Ask<'staffId'>, sent: ReasonRequest): void {
  const held = anotherAdmin(ask);
  // Deactivating someone twice keeps the time of the first deactivation. The second request is
  // still recorded with its reason.
  save(ask, 'staff.deactivated', { ...held, deactivatedAt: held.deactivatedAt ?? ask.lab.now() }, sent);
  // Existing sessions are ended too, so that the deactivation doesn't wait for the next sign-in.
  ask.company.sessions.end(held.id);
}

function reactivate(ask: Ask<'staffId'>, sent: ReasonRequest): void {
  // Only the deactivation time is cleared, so the login stays as it was. Sessions ended by the
  // deactivation aren't restored.
  save(ask, 'staff.reactivated', { ...anotherAdmin(ask), deactivatedAt: null }, sent);
}
