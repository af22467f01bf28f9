/*
 * Tells the window whether this computer can run the application, activates it, and manages the
 * lab's computers on the server. Startup and activation need no session, because nobody can log in
 * before the computer has an identity. Once an activation has given it one, the next startup
 * request answers "ready" without a restart.
 */
import { PERMISSION_SETS } from '@orvane/domain';
import type { Answer, computers, StartupStatus } from '@orvane/requests';
import { ActivationError } from '../../core/sync/activation.ts';
import type { Frame } from './frame.ts';
import { activateSchema, labComputerActivationCodeSchema } from './payloads/computers.ts';
import { idSchema, noPayload, reasonSchema } from './payloads/shared.ts';
import { refusedAnswer } from './register.ts';
import { check, noSession, onServer, type Rows } from './row.ts';

const { labComputers } = PERMISSION_SETS;

/**
 * `activate` is a plain row without a wrapper, so the function itself must check the payload and
 * turn errors into answers.
 */
export const computersRows: Rows<typeof computers> = {
  startup: noSession(startupStatus),
  activate: { answer: activate },
  listLabComputers: onServer(noPayload, labComputers, (server, token) => server.listLabComputers(token)),
  createLabComputerActivationCode: onServer(labComputerActivationCodeSchema, labComputers, (server, token) =>
    server.createLabComputerActivationCode(token),
  ),
  blockLabComputer: onServer(reasonSchema, labComputers, (server, token, { id, reason }) =>
    server.blockLabComputer(token, id, reason),
  ),
  unblockLabComputer: onServer(idSchema, labComputers, (server, token, { id }) => server.unblockLabComputer(token, id)),
  retireLabComputer: onServer(idSchema, labComputers, (server, token, { id }) => server.retireLabComputer(token, id)),
};

/**
 * Whether the application can run. This is computed for each request, because the computer may have been activated since the
 * start.
 */
async function startupStatus({ startup, runtime, about }: Frame): Promise<StartupStatus> {
  const identity = runtime?.core.identity();
  if (!runtime || !identity) {
    // `startup` was determined at the start. "Ready" without an identity is a contradiction, and
    // passing it on would give the window a ready status without a lab name.
    if (startup.status === 'ready') throw new Error('A ready computer has an identity');
    return startup;
  }
  // If the setup can't be read, the window opens without the lab's logo.
  const setup = await runtime.core.documents.reportSetup().catch(() => null);
  // A logo of type "image/png" with the data "AAAA" becomes "data:image/png;base64,AAAA", which
  // the page can show without another request.
  const logo = setup?.logo && `data:${setup.logo.type};base64,${setup.logo.base64}`;
  // Spreading an undefined `logo` adds nothing, so the key is absent if there is no logo.
  return { status: 'ready', labName: identity.labName, ...(logo && { logo }), ...about };
}

async function activate({ runtime, log }: Frame, _: string, sent: unknown): Promise<Answer<void>> {
  const checked = check(activateSchema, sent);
  // `sent` is unknown data until `check` accepts it. A missing runtime gets the same refusal as a
  // malformed payload.
  if (!runtime || !checked) return refusedAnswer('INVALID_REQUEST');
  try {
    await runtime.activate(checked.payload.code, checked.payload.name);
    return { ok: true };
  } catch (error) {
    // Only an `ActivationError` has a code meant for the window. The details of other errors go to
    // the log, and the window gets the general code.
    if (error instanceof ActivationError) return refusedAnswer(error.code);
    log.error('An activation failed unexpectedly.', error);
    return refusedAnswer('INVALID_REQUEST');
  }
}
