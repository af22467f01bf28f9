import { isDiskFull } from '@orvane/application';
import type { DesktopCore } from '../core/desktop-core.ts';
import type { LabComputerIdentity } from '../core/repositories/lab-computer.ts';
import { ActivationError, activateLabComputer } from '../core/sync/activation.ts';
import type { ServerOptions } from '../core/sync/requests.ts';
import { kindOf, type Log } from './log.ts';

/** Enrols this computer with an activation code and its name. Every refusal is an `ActivationError`. */
export type Activate = (code: string, name: string) => Promise<void>;

/** One attempt at a time: a code works once, so a second click must not spend it. */
export function activationOf(core: DesktopCore, server: ServerOptions, log: Pick<Log, 'error'>): Activate {
  let isUnderWay = false;
  /** What the server gave for a code that is spent, until it is stored. */
  let received: LabComputerIdentity | null = null;

  async function store(identity: LabComputerIdentity): Promise<void> {
    try {
      await core.activate(identity);
    } catch (error) {
      log.error(`The activation could not be saved (${kindOf(error)}).`, error);
      throw new ActivationError(isDiskFull(error) ? 'DISK_FULL' : 'INVALID_REQUEST');
    }
  }

  return async (code, name) => {
    if (isUnderWay || core.identity()) throw new ActivationError('INVALID_REQUEST');
    isUnderWay = true;
    try {
      received ??= await activateLabComputer(server, code, name);
      await store(received);
      received = null;
    } finally {
      isUnderWay = false;
    }
  };
}
