/*
 * Tests the lab server from outside, through real HTTP requests to a server started with the demo
 * setup. Most tests start a server, enrol a computer, and then push entries built by the helpers
 * that `enrol` returns. The answers are checked first, and in some tests also the state in
 * `server.lab`. Started servers are collected in `open` and closed after each test, so a test that
 * closes its own server must also empty that list.
 */
import { randomUUID } from 'node:crypto';
import { appendFileSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ChangeEntry, PushResponse } from '@orvane/contracts';
import { afterAll, afterEach, describe, expect, test } from 'vitest';
import { patientDetails } from '../../../packages/application/test/a-patient.ts';
import { activationCode, DEMO_PASSWORD, demoId, demoSetup } from './demo/index.ts';
import { type LabServer, startLabServer } from './index.ts';

/**
 * Holds the files of the tests that restart a server. Each of these tests uses its own file name,
 * so they don't read each other's data.
 */
const folder = mkdtempSync(join(tmpdir(), 'lab-server-'));
/**
 * Counted from the real clock, 24 hours ahead, so that the tests don't depend on a fixed date.
 */
const TOMORROW = new Date(Date.now() + 86_400_000).toISOString();
const MEERA = demoId('staff', 'meera');
const open: LabServer[] = [];

afterEach(async () => {
  // `splice(0)` returns the servers and empties the list in one step, so the next test doesn't
  // close them again.
  for (const server of open.splice(0)) await server.close();
});
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Only the tests about stored data pass a file.
 */
async function start(file: string | null = null): Promise<LabServer> {
  const server = await startLabServer({ file, setup: demoSetup });
  open.push(server);
  return server;
}

async function ask(server: LabServer, method: string, path: string, headers: Record<string, string> = {}, body?: unknown) {
  // `fetch` rejects a GET request that has a body, so a call without one sends null.
  const answer = await fetch(server.url + path, { method, headers, body: body === undefined ? null : JSON.stringify(body) });
  // The answer is read as text first, because a 204 answer is empty and parsing it as JSON would
  // throw.
  const text = await answer.text();
  return { status: answer.status, body: text ? JSON.parse(text) : null };
}

/**
 * Puts an activation code directly into the lab, then activates a computer with it over HTTP. The
 * returned helpers are bound to that computer: `push` sends its token, and `entry` fills in its
 * ids. It can be called again after a restart, as the code is set anew each time.
 */
async function enrol(server: LabServer, name = 'Counter 1') {
  server.lab.set('activationCodes', [activationCode('CODE1', 'A', TOMORROW)]);
  const { body } = await ask(server, 'POST', '/lab-computers/activate', {}, { code: 'CODE1', name });
  const { labId, labComputerId, labComputerToken } = body;
  const computer = { authorization: `Bearer ${labComputerToken}` };
  // Each argument is one unit, and the results come back in a flat list. So `push([a], [b])` sends
  // two independent units, while `push([a, b])` sends one that is handled as a whole.
  const push = async (...units: ChangeEntry[][]): Promise<PushResponse['results']> => {
    const revisions = { catalog: null, invoicing: null, reportSetup: null, directory: null };
    const body = { protocolVersion: 3, units: units.map(entries => ({ id: randomUUID(), revisions, entries })) };
    return (await ask(server, 'POST', '/sync/push', computer, body)).body.results;
  };
  // Without arguments, this is a valid registration of a new patient. Each call makes new ids, so
  // a test must pass `aggregateId` to change the same patient again.
  const entry = (fields: Partial<ChangeEntry>): ChangeEntry => ({
    id: randomUUID(),
    labId,
    labComputerId,
    actorId: MEERA,
    aggregateType: 'patient',
    aggregateId: randomUUID(),
    type: 'PatientRegistered',
    schemaVersion: 1,
    baseVersion: 0,
    payload: patientDetails('Asha'),
    occurredAt: new Date().toISOString(),
    ...fields,
  });
  return { computer, token: labComputerToken as string, push, entry };
}

describe('the lab server', () => {
  test('activates a computer once with a code, and recognises it by its token', async () => {
    const server = await start();
    const { computer } = await enrol(server);
    // The code was used up by `enrol`, so a second activation must fail even with another name.
    const again = await ask(server, 'POST', '/lab-computers/activate', {}, { code: 'CODE1', name: 'Another' });
    expect(again).toEqual({ status: 400, body: { code: 'INVALID_LAB_COMPUTER_ACTIVATION_CODE' } });
    expect((await ask(server, 'GET', '/sync/invoicing', computer)).body).toMatchObject({ invoiceCode: 'A' });
    // A computer that already knows the current revision gets an empty answer instead of the data.
    expect((await ask(server, 'GET', '/sync/invoicing?known=1', computer)).status).toBe(204);
    expect((await ask(server, 'GET', '/sync/directory', { authorization: 'Bearer guess' })).status).toBe(401);
  });

  test('reports a conflict for a patient changed elsewhere, and stores nothing of that unit', async () => {
    const server = await start();
    const { push, entry, computer } = await enrol(server);
    const registered = entry({});
    const update = (baseVersion: number, name: string) =>
      entry({ aggregateId: registered.aggregateId, type: 'PatientDetailsUpdated', baseVersion, payload: patientDetails(name) });
    // The registration makes version 1, and the update based on it makes version 2.
    expect(await push([registered], [update(1, 'Asha K')])).toMatchObject([{ status: 'applied' }, { status: 'applied' }]);

    // Still based on version 1, although the server now has version 2.
    const stale = update(1, 'Asha M');
    // Valid by itself, but sent in the same unit as the stale change. It therefore gets `later`
    // and isn't stored.
    const mate = entry({});
    expect(await push([stale, mate])).toMatchObject([
      { id: stale.id, status: 'conflict', currentVersion: 2, currentState: { name: 'Asha K', schemaVersion: 1 } },
      { id: mate.id, status: 'later' },
    ]);
    // The answer `applied` proves that `mate` wasn't stored by the failed unit, since it would
    // otherwise be a `duplicate` like the registration.
    expect(await push([registered, mate])).toMatchObject([{ status: 'duplicate' }, { status: 'applied' }]);
    expect((await ask(server, 'GET', `/sync/patients/${mate.aggregateId}`, computer)).body).toMatchObject({
      version: 1,
      state: { schemaVersion: 1 },
      changedBy: 'Meera Chirakkal',
    });
  });

  test('logs once how a user resolved a conflict, and ignores changes that it never received', async () => {
    const server = await start();
    const { push, entry, token } = await enrol(server);
    const registered = entry({});
    // The patient only reaches version 1, so an update based on version 7 is a conflict.
    const stale = entry({ aggregateId: registered.aggregateId, type: 'PatientDetailsUpdated', baseVersion: 7 });
    await push([registered], [stale]);

    const atComputer = { 'x-lab-computer-token': token };
    const login = { username: 'meera', password: DEMO_PASSWORD };
    const { body } = await ask(server, 'POST', '/auth/login', atComputer, login);
    // A session needs two tokens: that of the computer in its own header, and that of the
    // logged-in person as the bearer.
    const session = { ...atComputer, authorization: `Bearer ${body.token}` };
    const resolve = async (id: string) =>
      (await ask(server, 'POST', `/sync/conflicts/${id}/resolve`, session, { resolution: 'kept-current' })).body.status;
    // The calls run one after the other. Resolving the same conflict again gives the same answer,
    // while an unknown id is answered without an error.
    const answers = [await resolve(stale.id), await resolve(stale.id), await resolve(randomUUID())];
    expect(answers).toEqual(['resolved', 'resolved', 'nothing-logged']);
    const ended = server.lab.audit.filter(({ targetId }) => targetId === registered.aggregateId);
    // The match also compares the length of the list, so a second audit entry for the repeated
    // call would fail here.
    expect(ended).toMatchObject([{ action: 'conflict.discarded', actorId: MEERA, targetType: 'patient' }]);
  });

  test('refuses invalid entries, and postpones entries that depend on missing ones', async () => {
    const { push, entry } = await enrol(await start());
    // The payment is well formed, but its invoice id is random and so unknown to the server.
    const payment = {
      aggregateType: 'patient-payment',
      type: 'PatientPaymentTaken',
      payload: { patientInvoiceId: randomUUID(), amountPaise: 100, modeCode: 'cash', labBusinessDay: '2026-11-02' },
    } as const;
    // The invoice may still arrive, so the entry is postponed and not refused.
    expect(await push([entry(payment)])).toMatchObject([{ status: 'later' }]);
    expect(await push([entry({ ...payment, payload: { ...payment.payload, amountPaise: -1 } })])).toMatchObject([
      { reason: 'INVALID_PAYLOAD' },
    ]);
    // The entry names a different computer from the one whose token sends it.
    expect(await push([entry({ labComputerId: randomUUID() })])).toMatchObject([{ reason: 'OTHER_COMPUTER' }]);
  });

  test('stores records that break a rule, and sends a flag on them to every computer', async () => {
    const server = await start();
    const { push, entry, computer } = await enrol(server);
    const labBusinessDay = '2026-11-02';
    const spent = entry({
      aggregateType: 'voucher-entry',
      type: 'VoucherEntryRecorded',
      payload: {
        kind: 'expense',
        labBusinessDay,
        categoryId: randomUUID(),
        payee: 'Tea shop',
        amountPaise: 4000,
        modeCode: 'cash',
        drawer: false,
        note: null,
        vendorId: null,
      },
    });
    const payload = { voucherEntryId: spent.aggregateId, reason: 'Twice', labBusinessDay };
    // Each call makes a void with its own id, but for the same expense. The second one therefore
    // breaks a rule without being a duplicate.
    const voided = () => entry({ aggregateType: 'voucher-entry-void', type: 'VoucherEntryVoided', payload });
    const second = voided();
    // All three are applied, even the second void. The server records what happened at the
    // computer and raises a flag instead of refusing it.
    expect(await push([spent], [voided()], [second])).toMatchObject(Array(3).fill({ status: 'applied' }));
    // The three pushed entries come first in the log, so reading after 3 returns only what the
    // server added itself.
    const { entries } = (await ask(server, 'GET', '/sync/pull?after=3&limit=200', computer)).body;
    const flag = { code: 'ALREADY_VOIDED', area: 'finance', aggregateId: second.aggregateId };
    expect(entries).toMatchObject([{ type: 'FlagRaised', payload: flag }]);
  });

  test('stores the lab in its file, and ignores a commit that was cut off', async () => {
    const file = join(folder, 'lab.jsonl');
    const first = await start(file);
    const { push, entry, computer } = await enrol(first);
    const registered = entry({});
    await push([registered]);
    await first.close();
    // The first server is already closed, so it is taken off the list before `afterEach` runs.
    open.splice(0);
    // Imitates a write that stopped halfway: the JSON is incomplete and the line has no end.
    appendFileSync(file, '[{"kind":"entry","entry":{"id":"half');

    const second = await start(file);
    const { body } = await ask(second, 'GET', '/sync/pull?after=0&limit=200', computer);
    expect(body).toMatchObject({ entries: [{ id: registered.id, origin: 'computer' }], hasMore: false });
    // The entry was built for the first enrolment. It is recognised by its id, which shows that
    // known ids survive a restart.
    expect(await (await enrol(second, 'Counter 2')).push([registered])).toMatchObject([{ status: 'duplicate' }]);
  });

  test('adds data that is missing in an older file', async () => {
    const file = join(folder, 'old.jsonl');
    const first = await start(file);
    await first.close();
    open.splice(0);
    // Selects the changes that set these two parts, so that the file looks as if it was written
    // before they existed.
    const isNew = ({ part }: { part?: string }) => part === 'people' || part === 'approvalMode';
    const commits = readFileSync(file, 'utf8').trim().split('\n');
    // Each line of the file is one commit, stored as a JSON list of changes. Only the selected
    // changes are removed, and the commits keep their order.
    const older = commits.map(commit => JSON.stringify(JSON.parse(commit).filter((change: object) => !isNew(change))));
    writeFileSync(file, `${older.join('\n')}\n`);

    const { lab } = await start(file);
    expect(lab.setup.approvalMode).toBe('manual');
    expect(lab.company.people.map(({ id }) => id)).toContain(MEERA);
  });

  test('notifies connected computers of new log entries', async () => {
    const server = await start();
    const { push, entry, computer } = await enrol(server);
    const stream = await fetch(`${server.url}/sync/stream`, { headers: computer });
    const reader = stream.body?.pipeThrough(new TextDecoderStream()).getReader();
    // Waiting for the first heartbeat makes sure that the stream is connected before the entry is
    // pushed. Otherwise the notification could be sent too early to be seen.
    expect((await reader?.read())?.value).toContain('heartbeat');
    await push([entry({})]);
    expect((await reader?.read())?.value).toContain('event: change');
    await reader?.cancel();
  });

  test('logs staff in, blocks a login after ten failed attempts, and protects the audit log', async () => {
    const server = await start();
    const { token } = await enrol(server);
    const atComputer = { 'x-lab-computer-token': token };
    const login = (username: string, password: string) => ask(server, 'POST', '/auth/login', atComputer, { username, password });

    // The other test logs in with the name in lower case, so this also shows that capitals don't
    // matter.
    const meera = await login('MEERA', DEMO_PASSWORD);
    expect(meera.body).toMatchObject({ status: 'ok', profile: { staffId: MEERA } });
    const session = { ...atComputer, authorization: `Bearer ${meera.body.token}` };
    // While logged in, the person is known but lacks the permission, hence 403. After the logout,
    // the same token is no longer accepted, hence 401.
    expect(await ask(server, 'GET', '/audit-log', session)).toEqual({ status: 403, body: { code: 'FORBIDDEN' } });
    await ask(server, 'POST', '/auth/logout', session);
    expect((await ask(server, 'GET', '/audit-log', session)).status).toBe(401);

    // The attempts run in sequence, and even the tenth gets the ordinary answer. Only the next
    // login is blocked, although its password is correct.
    for (let wrong = 0; wrong < 10; wrong++) expect((await login('rekha', 'guess')).body).toEqual({ code: 'INVALID_LOGIN' });
    expect(await login('rekha', DEMO_PASSWORD)).toEqual({ status: 429, body: { code: 'TOO_MANY_ATTEMPTS' } });
  });
});
