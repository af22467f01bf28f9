// The routes for the lab's staff: their details, roles and logins. Company administrators aren't part of the lab's staff.
import { randomUUID } from 'node:crypto';
import {
  type LoginCreateRequest,
  loginCreateRequestSchema,
  type PasswordResetResponse,
  type RequiredReasonRequest,
  requiredReasonRequestSchema,
  type StaffAddToLabRequest,
  type StaffCreateRequest,
  type StaffSummary,
  type StaffUpdateRequest,
  staffAddToLabRequestSchema,
  staffCreateRequestSchema,
  staffUpdateRequestSchema,
} from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import { findChangedFields } from '../audit.ts';
import type { Caller } from '../guards.ts';
import type { Lab } from '../lab.ts';
import { membership, type Person } from '../people.ts';
import { conflict, known } from '../refusal.ts';
import { type Ask, get, noInput, patch, post, type Route, remove } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import { hashSecret, newPassword } from '../secrets.ts';
import { accessOf, added, checkEffectiveLimits, checkMayGiveRoles, checkSomeoneManagesStaff } from './access-rules.ts';

/**
 * Every route in the table below asks for this same set of permissions.
 */
const { staff } = PERMISSION_SETS;

/**
 * Each row names the path, the permissions, the schema of the input and the handler. The handlers
 * follow one order: find the person, run all checks, save the change with its audit entry, and end
 * sessions where access was lost. A check that throws therefore leaves nothing half done.
 */
export const staffRoutes: Route[] = [
  get('/staff', staff, noInput, ({ lab }) => listStaff(lab)),
  post('/staff', staff, staffCreateRequestSchema, createStaff),
  post('/staff/lab-memberships', staff, staffAddToLabRequestSchema, addToLab),
  patch('/staff/:id', staff, staffUpdateRequestSchema, updateStaff),
  post('/staff/:id/deactivate', staff, requiredReasonRequestSchema, deactivate),
  post('/staff/:id/reactivate', staff, requiredReasonRequestSchema, reactivate),
  post('/staff/:id/login', staff, loginCreateRequestSchema, createLogin),
  post('/staff/:id/password', staff, requiredReasonRequestSchema, resetPassword),
  remove('/staff/:id/lab-membership', staff, noInput, removeFromLab),
];

/**
 * Describes the person as this lab sees them. With role r1 in lab A and r2 in lab B, lab A gets
 * only r1, and worksAtOtherLabs is true.
 */
function summary(lab: Lab, { id, name, title, deactivatedAt, login, worksAt }: Person): StaffSummary {
  return {
    id,
    name,
    title,
    deactivatedAt,
    staffRoleIds: worksAt.find(one => one.labId === lab.id)?.staffRoleIds ?? [],
    username: login?.username ?? null,
    worksAtOtherLabs: worksAt.some(one => one.labId !== lab.id),
  };
}

/**
 * Deactivated people stay in the list, so that they can be found and reactivated.
 */
const staffOf = (lab: Lab): Person[] =>
  lab.company.people.filter(person => !person.companyAdmin && membership(person, lab.id) !== null);

/**
 * The filter in staffOf returns a new array, so sorting it doesn't reorder the people of the
 * company.
 */
const listStaff = (lab: Lab): StaffSummary[] =>
  staffOf(lab)
    .sort((a, b) => a.name.localeCompare(b.name))
    .map(person => summary(lab, person));

/**
 * Looks only among the staff of this lab, so the id of a company administrator or of someone at
 * another lab doesn't match. The handlers with an id in their path depend on this.
 */
const memberOf = (lab: Lab, id: string): Person => known(staffOf(lab), id);

/** Returns the person with new roles in this lab. Their roles in other labs stay the same. */
const withRoles = (person: Person, labId: string, staffRoleIds: string[]): Person => ({
  ...person,
  worksAt: [...person.worksAt.filter(one => one.labId !== labId), { labId, staffRoleIds }],
});

/**
 * The access data as it would be if this person were saved. Nothing is stored, so the checks can
 * compare it with the current data and still refuse.
 */
const accessWith = (lab: Lab, person: Person) => ({ ...accessOf(lab), people: replaceRow(lab.company.people, person) });

/**
 * The person starts without a login. That is a separate step, createLogin, with its own checks.
 */
function createStaff(ask: Ask, { name, title = null, staffRoleIds }: StaffCreateRequest): StaffSummary {
  const { lab, change } = ask;
  checkMayGiveRoles(ask, staffRoleIds);
  const created: Person = {
    id: randomUUID(),
    name,
    title,
    deactivatedAt: null,
    companyAdmin: false,
    login: null,
    worksAt: [{ labId: lab.id, staffRoleIds }],
  };
  const after = { name, title, staffRoleIds };
  // The audit entry and the new data go into one call, so neither is passed on without the other.
  change({ action: 'staff.created', targetId: created.id, after }, { people: [...lab.company.people, created] });
  return summary(lab, created);
}

function updateStaff(ask: Ask<'id'>, sent: StaffUpdateRequest): StaffSummary {
  const { lab, person, param, change } = ask;
  const held = memberOf(lab, param('id'));
  // Defaults apply only to undefined, so an omitted field keeps its value, while a title of null
  // would clear it.
  const { name = held.name, title = held.title } = sent;
  const before = membership(held, lab.id)?.staffRoleIds ?? [];
  const staffRoleIds = sent.staffRoleIds ?? before;
  const given = added(before, staffRoleIds);
  // The length shows removals, which add nothing. From [a, b] to [a], nothing is given but the
  // lengths are 1 and 2, so it is a change. From [a, b] to [b, a] it isn't, as the order doesn't
  // matter.
  const isChanged = given.length > 0 || staffRoleIds.length !== before.length;
  // Users may change their own name and title here, but not their own roles.
  if (isChanged && held.id === person.id) throw conflict('CANNOT_CHANGE_OWN_ACCESS');
  // Only the new roles are checked. Users can therefore rename a person whose existing roles they
  // couldn't give.
  checkMayGiveRoles(ask, given);
  const updated = withRoles({ ...held, name, title }, lab.id, staffRoleIds);
  const after = accessWith(lab, updated);
  // Looks at all roles together, because a permission from one role can put the limit of another
  // into effect.
  checkEffectiveLimits(ask, after);
  checkSomeoneManagesStaff(lab.id, accessOf(lab), after);

  // Keeps the audit entry to the fields that differ.
  const changed = findChangedFields({ name: held.name, title: held.title, staffRoleIds: before }, { name, title, staffRoleIds });
  change({ action: 'staff.updated', targetId: held.id, ...changed }, { people: replaceRow(lab.company.people, updated) });
  return summary(lab, updated);
}

/**
 * Throws if a person also works at other labs, and the user isn't a company administrator. Deactivating a person or resetting
 * their password affects every lab.
 */
function checkWorksOnlyHere(lab: Lab, asking: Person, { worksAt }: Person): void {
  if (!asking.companyAdmin && worksAt.some(({ labId }) => labId !== lab.id)) throw conflict('STAFF_WORKS_AT_OTHER_LABS');
}

function deactivate({ lab, company, person, param, change }: Ask<'id'>, { reason }: RequiredReasonRequest): void {
  const held = memberOf(lab, param('id'));
  if (held.id === person.id) throw conflict('CANNOT_CHANGE_OWN_ACCESS');
  checkWorksOnlyHere(lab, person, held);
  // A second deactivation keeps the first time.
  const gone = { ...held, deactivatedAt: held.deactivatedAt ?? lab.now() };
  checkSomeoneManagesStaff(lab.id, accessOf(lab), accessWith(lab, gone));
  change({ action: 'staff.deactivated', targetId: held.id, reason }, { people: replaceRow(lab.company.people, gone) });
  // Without this, the person could go on working in a session that is already open. No lab is
  // named here, unlike in removeFromLab, because the person is deactivated everywhere.
  company.sessions.end(held.id);
}

function reactivate({ lab, person, param, change }: Ask<'id'>, { reason }: RequiredReasonRequest): void {
  const held = memberOf(lab, param('id'));
  checkWorksOnlyHere(lab, person, held);
  // Only the time is cleared. The roles and the login were kept, so they apply again.
  const back = { ...held, deactivatedAt: null };
  change({ action: 'staff.reactivated', targetId: held.id, reason }, { people: replaceRow(lab.company.people, back) });
}

/**
 * Throws if the caller may not set this person's password. Whoever sets it could log in as that person, and so needs all of their
 * permissions.
 */
function checkMayActAs(caller: Caller, person: Person): void {
  checkMayGiveRoles(caller, membership(person, caller.lab.id)?.staffRoleIds ?? []);
}

/**
 * Usernames are unique in the whole company, including other labs, company administrators and
 * deactivated people. addToLab finds a person by username alone and needs this. The comparison is
 * exact, so case matters.
 */
export function checkUsernameIsFree(people: readonly Person[], username: string): void {
  if (people.some(({ login }) => login?.username === username)) throw conflict('USERNAME_TAKEN');
}

function createLogin(ask: Ask<'id'>, { username, password }: LoginCreateRequest): StaffSummary {
  const { lab, param, change } = ask;
  const { people } = lab.company;
  const held = memberOf(lab, param('id'));
  // An existing login isn't overwritten. A new password goes through resetPassword, which also
  // ends the sessions.
  if (held.login) throw conflict('LOGIN_EXISTS');
  checkUsernameIsFree(people, username);
  checkMayActAs(ask, held);
  // Only the hash is stored. The person has to replace the password, because whoever created the
  // login knows it.
  const updated = { ...held, login: { username, password: hashSecret(password), mustChange: true } };
  change({ action: 'staff-login.created', targetId: held.id, after: { username } }, { people: replaceRow(people, updated) });
  return summary(lab, updated);
}

/**
 * The answer is the only place where the temporary password can be read, because only its hash is
 * kept and the audit entry leaves it out.
 */
function resetPassword(ask: Ask<'id'>, { reason }: RequiredReasonRequest): PasswordResetResponse {
  const { lab, company, person, param, change } = ask;
  const held = memberOf(lab, param('id'));
  if (held.id === person.id) throw conflict('CANNOT_CHANGE_OWN_ACCESS');
  if (!held.login) throw conflict('NO_LOGIN');
  checkWorksOnlyHere(lab, person, held);
  checkMayActAs(ask, held);
  const temporaryPassword = newPassword();
  const updated = { ...held, login: { ...held.login, password: hashSecret(temporaryPassword), mustChange: true } };
  change({ action: 'staff.password-reset', targetId: held.id, reason }, { people: replaceRow(lab.company.people, updated) });
  company.sessions.end(held.id);
  return { temporaryPassword };
}

function addToLab(ask: Ask, { username, staffRoleIds }: StaffAddToLabRequest): StaffSummary {
  const { lab, change } = ask;
  // Searches the whole company, because the person isn't in this lab yet. Someone without a login
  // can't be found this way.
  const held = lab.company.people.find(one => one.login?.username === username);
  if (!held) throw conflict('STAFF_NOT_FOUND');
  if (held.companyAdmin || membership(held, lab.id)) throw conflict('ALREADY_A_MEMBER');
  checkMayGiveRoles(ask, staffRoleIds);
  // Inside this function, the name hides the imported function "added".
  const added = withRoles(held, lab.id, staffRoleIds);
  const after = { name: held.name, staffRoleIds };
  change({ action: 'staff.added-to-lab', targetId: held.id, after }, { people: replaceRow(lab.company.people, added) });
  return summary(lab, added);
}

function removeFromLab({ lab, company, person, param, change }: Ask<'id'>): void {
  const held = memberOf(lab, param('id'));
  if (held.id === person.id) throw conflict('CANNOT_CHANGE_OWN_ACCESS');
  const worksAt = held.worksAt.filter(({ labId }) => labId !== lab.id);
  // A person must keep at least one lab, or no lab would list them any more. Someone who works
  // only here can be deactivated instead.
  if (worksAt.length === 0) throw conflict('STAFF_ONLY_WORKS_HERE');
  // Keeps the time of leaving for each lab, so leaving a second lab doesn't overwrite the first.
  // If there are no times yet, the spread adds nothing.
  const gone = { ...held, worksAt, leftAt: { ...held.leftAt, [lab.id]: lab.now() } };
  checkSomeoneManagesStaff(lab.id, accessOf(lab), accessWith(lab, gone));
  change({ action: 'staff.removed-from-lab', targetId: held.id }, { people: replaceRow(lab.company.people, gone) });
  // Ends only the sessions in this lab. The person can go on working in the others.
  company.sessions.end(held.id, lab.id);
}
