// What a person asks for: login, their password, the end of a conflict, the audit log. The computer's token comes along.
import { randomUUID } from 'node:crypto';
import {
  type ActivateResponse,
  activateRequestSchema,
  auditQuerySchema,
  labPickRequestSchema,
  loginRequestSchema,
  passwordChangeRequestSchema,
  resolveConflictRequestSchema,
} from '@orvane/contracts';
import { type Context, Hono } from 'hono';
import { createMiddleware } from 'hono/factory';
import { auditEntry, auditPage } from './audit.ts';
import { bearer, computerOf, Refusal, Sessions } from './callers.ts';
import type { Lab } from './lab.ts';
import { Logins } from './logins.ts';
import { bodyOf, read } from './reading.ts';
import { newToken, tokenHash } from './secrets.ts';
import { type LabComputer, permissionsOf, type StaffMember } from './setup.ts';

type Person = { Variables: { person: StaffMember; computer: LabComputer } };

export function activationRoutes(lab: Lab): Hono {
  return new Hono().post('/activate', async c => {
    const { code, name } = await bodyOf(c, activateRequestSchema);
    const hash = tokenHash(code.trim().toUpperCase());
    const found = lab.setup.activationCodes.find(
      one => one.codeHash === hash && Date.parse(one.expiresAt) > Date.parse(lab.now()),
    );
    if (!found) throw new Refusal(400, 'INVALID_LAB_COMPUTER_ACTIVATION_CODE');
    const token = newToken();
    const id = randomUUID();
    const computer = {
      id,
      name,
      tokenHash: tokenHash(token),
      createdAt: lab.now(),
      invoiceCode: found.invoiceCode,
      blockedAt: null,
      retiredAt: null,
    };
    lab.set(
      'activationCodes',
      lab.setup.activationCodes.filter(one => one !== found),
    );
    lab.set('computers', [...lab.setup.computers, computer]);
    const answer: ActivateResponse = {
      labComputerId: id,
      labComputerToken: token,
      labId: lab.setup.lab.id,
      labName: lab.setup.lab.name,
    };
    return c.json(answer);
  });
}

/** Administration routes join here: one line says the path, who may call, and what is answered. */
export function personRoutes(lab: Lab): Hono<Person> {
  const sessions = new Sessions();
  const logins = new Logins(lab, sessions);
  const routes = new Hono<Person>();

  /** A 401 tells a person that their login is wrong or has ended, never that the computer is blocked. */
  const checkComputer = (c: Context) =>
    computerOf(lab, c.req.header('x-lab-computer-token'), new Refusal(403, 'LAB_COMPUTER_BLOCKED'));
  const atComputer = createMiddleware(async (c, next) => {
    checkComputer(c);
    await next();
  });
  const loggedIn = (permission?: string) =>
    createMiddleware<Person>(async (c, next) => {
      const computer = checkComputer(c);
      const person = sessions.person(lab, bearer(c.req.header('authorization')));
      if (permission && !permissionsOf(lab.setup, person).includes(permission)) throw new Refusal(403, 'FORBIDDEN');
      c.set('person', person);
      c.set('computer', computer);
      await next();
    });

  routes.post('/auth/login', atComputer, async c => c.json(logins.login(await bodyOf(c, loginRequestSchema))));
  routes.post('/auth/password', atComputer, async c => {
    const token = bearer(c.req.header('authorization'));
    const person = sessions.person(lab, token, true);
    const { currentPassword, newPassword } = await bodyOf(c, passwordChangeRequestSchema);
    logins.changePassword(person, currentPassword, newPassword);
    sessions.close(token);
    return c.body(null, 204);
  });
  routes.post('/auth/logout', atComputer, c => {
    sessions.close(bearer(c.req.header('authorization')));
    return c.body(null, 204);
  });
  routes.post('/auth/lab', loggedIn(), async c => {
    const { labId } = await bodyOf(c, labPickRequestSchema);
    if (labId !== lab.setup.lab.id) throw new Refusal(403, 'NO_LAB_ACCESS');
    return c.json(logins.profile(c.var.person));
  });
  routes.post('/sync/conflicts/:id/resolve', loggedIn(), async c => {
    const { resolution, reason } = await bodyOf(c, resolveConflictRequestSchema);
    const conflict = lab.conflicts.get(c.req.param('id'));
    if (!conflict) return c.json({ status: 'nothing-logged' });
    // Sent again when its answer was lost, it is still one decision.
    if (conflict.resolution !== resolution) {
      const entry = auditEntry(lab, c.var.computer, {
        id: randomUUID(),
        actorId: c.var.person.id,
        action: resolution === 'applied-mine' ? 'conflict.applied-mine' : 'conflict.discarded',
        occurredAt: lab.now(),
        targetId: conflict.patientId,
        after: { resolution },
        reason,
      });
      lab.commit([
        { ...conflict, resolution },
        { kind: 'audit', entry },
      ]);
    }
    return c.json({ status: 'resolved' });
  });
  routes.get('/audit-log', loggedIn('audit-log.view'), c => c.json(auditPage(lab.audit, read(auditQuerySchema, c.req.query()))));
  return routes;
}
