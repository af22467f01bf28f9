/*
 * Runs `activateLabComputer` against a scripted local server whose next response each test sets
 * through `server.answer`. One server is shared by all tests, so `answer` must be set before each
 * call. The first test checks the request and the identity it yields, and the table checks which
 * error code each bad response becomes.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { activateLabComputer } from './activation.ts';
import { type ScriptedServer, saying, startScriptedServer } from './test/scripted-server.ts';

const ID = '5f1c2d3e-0000-4000-8000-000000000001';
const IDENTITY = { labComputerId: ID, labComputerToken: 'computer token', labId: ID, labName: 'City Lab' };

let server: ScriptedServer;
beforeAll(async () => {
  server = await startScriptedServer();
});
afterAll(() => server.close());

test('an activation code returns this computer’s identity, and the request carries no token', async () => {
  server.answer = saying(200, IDENTITY);
  expect(await activateLabComputer(server.options, 'CODE 1', 'Counter 1')).toEqual(IDENTITY);
  expect(server.seen).toMatchObject([
    { method: 'POST', url: '/lab-computers/activate', body: '{"code":"CODE 1","name":"Counter 1"}' },
  ]);
  expect(server.seen[0]?.headers).toMatchObject({ 'orvane-app-version': '4.5.6' });
  for (const token of ['x-lab-computer-token', 'authorization']) expect(server.seen[0]?.headers).not.toHaveProperty(token);
});

const BAD_CODE = 'INVALID_LAB_COMPUTER_ACTIVATION_CODE';
// The server's own code counts only with status 400: the same body with 401 or 409 gives
// `OFFLINE`. A 200 response also fails if its body is missing or its token is empty.
test.each([
  [400, { code: BAD_CODE }, BAD_CODE],
  [400, { code: 'OTHER' }, 'INVALID_REQUEST'],
  [400, undefined, 'INVALID_REQUEST'],
  [401, { code: BAD_CODE }, 'OFFLINE'],
  [409, { code: BAD_CODE }, 'OFFLINE'],
  [429, undefined, 'TOO_MANY_ATTEMPTS'],
  [503, undefined, 'OFFLINE'],
  [307, undefined, 'OFFLINE'],
  [200, undefined, 'OFFLINE'],
  [200, { ...IDENTITY, labComputerToken: '' }, 'OFFLINE'],
])('the response %i %j fails with %s', async (status, body, code) => {
  server.answer = saying(status, body);
  await expect(activateLabComputer(server.options, 'CODE 1', 'Counter 1')).rejects.toMatchObject({
    name: 'ActivationError',
    code,
    message: code,
  });
});
