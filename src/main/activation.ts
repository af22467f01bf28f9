import { isDiskFull } from '@orvane/application';
import type { DesktopCore } from '../core/desktop-core.ts';
import type { LabComputerIdentity } from '../core/repositories/lab-computer.ts';
import { ActivationError, activateLabComputer } from '../core/sync/activation.ts';
import type { ServerOptions } from '../core/sync/requests.ts';
import { getErrorName, type Log } from './log.ts';

/** Activates this computer with an activation code and a name for the computer. Every failure is an `ActivationError`. */
export type Activate = (code: string, name: string) => Promise<void>;

/**
 * Creates the function that activates this computer. Only one attempt runs at a time, because the server accepts each activation
 * code only once.
 */
export function createActivation(core: DesktopCore, server: ServerOptions, log: Pick<Log, 'error'>): Activate {
  let isUnderWay = false;
  /**
   * The ids and the token that the server returned for the activation code, until they are stored. If storing fails, the next
   * activation reuses them, because the code works only once.
   */
  let received: LabComputerIdentity | null = null;

  async function store(identity: LabComputerIdentity): Promise<void> {
    try {
      await core.activate(identity);
    } catch (error) {
      log.error(`The activation could not be saved (${getErrorName(error)}).`, error);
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
