// The routes for activating a computer and logging in. Further routes let every logged-in person choose a lab, resolve conflicts
// and read the audit log.
import { randomUUID } from 'node:crypto';
import {
  type ActivateResponse,
  activateRequestSchema,
  auditQuerySchema,
  labPickRequestSchema,
  loginRequestSchema,
  passwordChangeRequestSchema,
  type ResolveConflictRequest,
  type ResolveConflictResponse,
  resolveConflictRequestSchema,
  type SessionProfile,
} from '@orvane/contracts';
import { Hono } from 'hono';
import { auditPage, makeAuditEntry } from './audit.ts';
import type { Company } from './company.ts';
import { ANYONE, bearer, personsComputer } from './guards.ts';
import { Logins, profileOf, withNewPassword } from './logins.ts';
import { mayWorkAt } from './people.ts';
import { readCheckedBody } from './reading.ts';
import { Refusal } from './refusal.ts';
import { type Ask, get, post, type Route } from './routes.ts';
import { replaceRow } from './rows.ts';
import { newToken, tokenHash } from './secrets.ts';

/**
 * These routes run before there is a full session, so they aren't in the `Route` table and each
 * handler does its own checks. Activation doesn't ask for a known computer, since the computer
 * gets its token only from the reply. The other routes call `personsComputer` first.
 */
export function loginRoutes(company: Company): Hono {
  const logins = new Logins(company);
  const routes = new Hono();
  routes.post('/lab-computers/activate', async c => c.json(activate(company, await readCheckedBody(c, activateRequestSchema))));
  routes.post('/auth/login', async c => {
    const { lab } = personsComputer(company, c);
    return c.json(logins.login(lab, await readCheckedBody(c, loginRequestSchema)));
  });
  routes.post('/auth/password', async c => {
    const { lab, computer } = personsComputer(company, c);
    const token = bearer(c);
    const session = company.sessions.find(token);
    // Only a session marked `onlyPassword` gets past this point. With no session or an ordinary
    // one, `person` is undefined or false, and the next line answers 401.
    const person = session?.onlyPassword && lab.company.people.find(({ id }) => id === session.staffId);
    if (!person || person.deactivatedAt) throw new Refusal(401);
    const { currentPassword, newPassword } = await readCheckedBody(c, passwordChangeRequestSchema);
    // If this throws, the stored login and the session stay as they were, because both are touched
    // only afterwards.
    const login = withNewPassword(person, currentPassword, newPassword);
    const note = { action: 'staff-login.required-password-changed', targetId: person.id };
    lab.change({ people: replaceRow(lab.company.people, { ...person, login }) }, [makeAuditEntry(lab, person, computer, note)]);
    // The session is closed after the new login is stored, so a failed change leaves the token
    // usable for another try.
    company.sessions.close(token);
    return c.body(null, 204);
  });
  routes.post('/auth/logout', c => {
    personsComputer(company, c);
    company.sessions.close(bearer(c));
    return c.body(null, 204);
  });
  return routes;
}

/**
 * `ANYONE` takes the place of a permission list where no particular permission is needed. The
 * audit log needs its own permission, and also hands the person's permissions on to `auditPage`.
 */
export const personRoutes: Route[] = [
  post('/auth/lab', ANYONE, labPickRequestSchema, (ask, { labId }) => pickLab(ask, labId)),
  post('/sync/conflicts/:id/resolve', ANYONE, resolveConflictRequestSchema, resolve),
  get('/audit-log', ['audit-log.view'], auditQuerySchema, ({ lab, permissions }, query) =>
    auditPage(lab.audit, query, permissions),
  ),
];

function activate(company: Company, { code, name }: { code: string; name: string }): ActivateResponse {
  // Spaces around the code and lower case make no difference: " ab12 " is hashed as "AB12". Stored
  // hashes must therefore be made from the trimmed code in capitals.
  const codeHash = tokenHash(code.trim().toUpperCase());
  // A code whose expiry time is exactly now has already expired.
  const isGood = (one: { codeHash: string; expiresAt: string }) =>
    one.codeHash === codeHash && Date.parse(one.expiresAt) > Date.parse(company.now());
  // The request doesn't name a lab. The lab that holds the code becomes the computer's lab.
  const lab = company.labs.find(({ setup }) => setup.activationCodes.some(isGood));
  const found = lab?.setup.activationCodes.find(isGood);
  if (!lab || !found) throw new Refusal(400, 'INVALID_LAB_COMPUTER_ACTIVATION_CODE');
  const token = newToken();
  const computer = {
    id: randomUUID(),
    name,
    tokenHash: tokenHash(token),
    createdAt: lab.now(),
    invoiceCode: found.invoiceCode,
    blockedAt: null,
    retiredAt: null,
  };
  // The used code is removed in the same change that adds the computer, so one code can't activate
  // two computers.
  const parts = {
    activationCodes: lab.setup.activationCodes.filter(one => one !== found),
    computers: [...lab.setup.computers, computer],
  };
  // The person is null, because nobody is logged in during activation.
  lab.change(parts, [
    makeAuditEntry(lab, null, computer, { action: 'lab-computer.activated', targetId: computer.id, after: { name } }),
  ]);
  // The plain token is sent only here. The lab keeps just its hash, so the token can't be sent
  // again later.
  return { labComputerId: computer.id, labComputerToken: token, labId: lab.id, labName: lab.setup.lab.name };
}

function pickLab({ company, person, session, computer }: Ask, labId: string): SessionProfile {
  const lab = company.lab(labId);
  // An unknown lab and a lab where the person doesn't work get the same answer, so the reply
  // doesn't reveal which ids exist.
  if (!lab || !mayWorkAt(person, labId)) throw new Refusal(403, 'NO_LAB_ACCESS');
  // Picking the current lab again adds no audit entry. Otherwise the entry goes to the lab being
  // entered, and the session moves only once that entry is committed.
  if (session.actingLabId !== labId) {
    const note = { action: 'staff-session.lab-changed', targetId: person.id, after: { lab: lab.setup.lab.name } };
    lab.commit([makeAuditEntry(lab, person, computer, note)]);
    session.actingLabId = labId;
  }
  return profileOf(company, person, session);
}

function resolve({ computersLab, person, computer, param }: Ask<'id'>, sent: ResolveConflictRequest): ResolveConflictResponse {
  // Conflicts are looked up in the computer's own lab, which can differ from the lab chosen in the
  // session. The id is that of the change that caused the conflict.
  const conflict = computersLab.conflicts.get(param('id'));
  if (!conflict) return { status: 'nothing-logged' };
  const { resolution, reason = null } = sent;
  // A decision that is sent again, because its response was lost, is recorded only once.
  if (conflict.resolution !== resolution) {
    // A decision that differs from the recorded one is committed too, with an audit entry of its
    // own. The entry's target is the patient, not the conflict.
    const action = resolution === 'applied-mine' ? 'conflict.applied-mine' : 'conflict.discarded';
    const note = { action, targetId: conflict.patientId, after: { resolution }, reason };
    computersLab.commit([{ ...conflict, resolution }, makeAuditEntry(computersLab, person, computer, note)]);
  }
  return { status: 'resolved' };
}
