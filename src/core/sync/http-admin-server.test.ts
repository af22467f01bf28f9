/*
 * Runs `HttpAdminServer` against a scripted HTTP server, so that both directions can be checked:
 * the method, path, headers and body that a call sends, and the value or error that it makes of
 * the response. A test sets `server.answer`, calls the client and then reads `server.seen`. The
 * server and the client are shared by all tests, so both properties are reset before each one.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { HttpAdminServer } from './http-admin-server.ts';
import { type ScriptedServer, saying, startScriptedServer } from './test/scripted-server.ts';

const ID = '5f1c2d3e-0000-4000-8000-000000000001';

let server: ScriptedServer;
let admin: HttpAdminServer;
beforeAll(async () => {
  server = await startScriptedServer();
  admin = new HttpAdminServer(server.options);
});
beforeEach(() => {
  server.seen.length = 0;
  // Unless a test sets another answer, each call fails. Tests that only look at the sent requests
  // therefore collect the rejections with `allSettled` or expect them.
  server.answer = saying(500);
});
afterAll(() => server.close());

test('a request returns the response’s data, or nothing if there is none', async () => {
  const lab = { id: ID, name: 'Beach' };
  // `addedLater` isn't in the result expected below: a property that the schema doesn't know is
  // dropped, not refused.
  server.answer = saying(200, { ...lab, addedLater: true });
  expect(await admin.renameLab('session', ID, 'Beach')).toEqual(lab);
  server.answer = saying(204);
  expect(await admin.removeStaffFromLab('session', ID)).toBeUndefined();
  const headers = { 'x-lab-computer-token': 'computer token', authorization: 'Bearer session', 'orvane-app-version': '4.5.6' };
  expect(server.seen).toMatchObject([
    {
      method: 'PUT',
      url: `/company/labs/${ID}`,
      headers: { ...headers, 'content-type': 'application/json' },
      body: '{"name":"Beach"}',
    },
    { method: 'DELETE', url: `/staff/${ID}/lab-membership`, headers, body: '' },
  ]);
  expect(server.seen[1]?.headers).not.toHaveProperty('content-type');
});

const problem = { path: 'param:HB.rules[2]', problem: 'LOW_ABOVE_HIGH' };
// Each row has the status, the body and the expected error, of which only the listed properties
// are compared. An unknown code falls back to the one for the status, so 403 with `SOMETHING_NEW`
// gives `FORBIDDEN`. `constructor` is tried because a plain property lookup would find it on any
// ordinary object.
test.each([
  [401, { code: 'FORBIDDEN' }, { name: 'AccessError', code: 'NEEDS_ONLINE_LOGIN' }],
  [403, { code: 'LAST_ADMIN' }, { name: 'DomainError', code: 'LAST_ADMIN' }],
  [409, { code: 'PATIENT_PAYMENT_ID_TAKEN' }, { code: 'PATIENT_PAYMENT_ID_TAKEN' }],
  [403, { code: 'SOMETHING_NEW' }, { code: 'FORBIDDEN' }],
  [403, { code: 'constructor' }, { code: 'FORBIDDEN' }],
  [404, undefined, { code: 'NOT_FOUND' }],
  [400, 'no record', { code: 'INVALID_REQUEST' }],
  [426, undefined, { code: 'UPGRADE_REQUIRED' }],
  [429, undefined, { code: 'TOO_MANY_ATTEMPTS' }],
  [409, undefined, { code: 'SERVER_ERROR' }],
  [502, undefined, { code: 'SERVER_ERROR' }],
  [307, undefined, { name: 'AccessError', code: 'OFFLINE' }],
  // The server was reached and may have made the change, so this is not `OFFLINE`.
  [200, { id: ID }, { name: 'DomainError', code: 'SERVER_ERROR' }],
  [200, undefined, { code: 'SERVER_ERROR' }],
  [
    422,
    { code: 'INVALID_CONTENT', problems: [problem] },
    { name: 'InvalidContentError', code: 'INVALID_CONTENT', problems: [problem] },
  ],
  [422, { code: 'INVALID_CONTENT', problems: Array(501).fill(problem) }, { name: 'InvalidContentError', problems: [] }],
])('the response %i %j fails with %j', async (status, body, refusal) => {
  server.answer = saying(status, body);
  await expect(admin.createLab('session', 'Beach')).rejects.toMatchObject(refusal);
});

test('a typed code can’t change the request’s path', async () => {
  const save = (code: string) => admin.savePaymentMode('session', { code, name: 'Card', hidden: false });
  await expect(save('a/b ?#%')).rejects.toThrow('SERVER_ERROR');
  expect(server.seen).toMatchObject([{ url: '/invoicing/setup/payment-modes/a%2Fb%20%3F%23%25' }]);
  // Encoding leaves `.` and `..` as they are, and URL parsing would then resolve them to another
  // path. These codes and the empty one are refused before sending, so `seen` still has one
  // request.
  for (const code of ['.', '..', '']) await expect(save(code)).rejects.toMatchObject({ code: 'INVALID_REQUEST' });
  expect(server.seen).toHaveLength(1);
});

test('parameters that aren’t set are left out of the request', async () => {
  const calls = [
    admin.searchMaster('session', ''),
    admin.searchMaster('session', 'iron study'),
    admin.clientDayBook('session', ID, null, null),
    admin.clientDayBook('session', ID, null, '2026-11-08'),
    admin.setCompanyAdminActive('session', ID, false, '  '),
    admin.setCompanyAdminActive('session', ID, true, ' back '),
  ];
  expect((await Promise.allSettled(calls)).map(({ status }) => status)).toEqual(Array(6).fill('rejected'));
  // The calls run at the same time and may arrive in any order, hence the sorting. The space
  // before the end of a line is followed by an empty body.
  expect(server.seen.map(({ url, body }) => `${url} ${body}`).sort()).toEqual([
    '/catalog/master ',
    '/catalog/master?q=iron+study ',
    `/company/company-admins/${ID}/deactivate {}`,
    `/company/company-admins/${ID}/reactivate {"reason":" back "}`,
    `/invoicing/clients/${ID} `,
    `/invoicing/clients/${ID}?to=2026-11-08 `,
  ]);
});

test('a saved record of the invoicing setup has its id in the path, not in the body', async () => {
  const record = { id: ID, name: 'VIP', hidden: false };
  const client = { patientInvoiceChannelId: ID, clientPays: true, percentOffBp: null };
  await Promise.allSettled([
    admin.savePatientInvoiceChannel('session', ID, { ...record, serviceChargePaise: null }),
    admin.savePatientInvoiceDoctor('session', ID, record),
    admin.saveTag('session', ID, record),
    admin.saveClient('session', ID, { ...record, ...client }),
  ]);
  const { id: _, ...saved } = record;
  const sent = server.seen.map(({ url, body }) => [url, JSON.parse(body)]).sort();
  expect(sent).toEqual([
    [`/invoicing/setup/clients/${ID}`, { ...saved, ...client }],
    [`/invoicing/setup/patient-invoice-channels/${ID}`, { ...saved, serviceChargePaise: null }],
    [`/invoicing/setup/patient-invoice-doctors/${ID}`, saved],
    [`/invoicing/setup/tags/${ID}`, saved],
  ]);
});

test('a letterhead picture is returned completely or not at all', async () => {
  const picture = () => admin.letterheadPicture('session', ID);
  const base64 = '/9j/pictures';
  // The 12 base64 characters stand for exactly 9 bytes, so they come back unchanged and without
  // padding. The type is expected in lower case and without its parameter.
  server.answer = response => response.writeHead(200, { 'content-type': 'IMAGE/JPEG; q=1' }).end(Buffer.from(base64, 'base64'));
  expect(await picture()).toEqual({ type: 'image/jpeg', base64 });
  server.answer = response => response.writeHead(200, { 'content-type': 'image/svg+xml' }).end('<svg/>');
  await expect(picture()).rejects.toMatchObject({ name: 'DomainError', code: 'INVALID_REQUEST' });
  server.answer = response => {
    // Nine bytes are announced, but the connection is destroyed after three.
    response.writeHead(200, { 'content-type': 'image/png', 'content-length': '9' });
    response.write('pic', () => response.destroy());
  };
  await expect(picture()).rejects.toMatchObject({ name: 'DomainError', code: 'SERVER_ERROR' });
});
