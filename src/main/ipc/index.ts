import { IPC, type StartupStatus } from '../../shared/index.ts';
import type { Bootstrapped } from '../bootstrap.ts';
import type { Log } from '../log.ts';
import { type HandlerTable, refuse } from './register.ts';
import { safely } from './safely.ts';

export interface HandlerInputs extends Bootstrapped {
  log: Log;
  about: { appVersion: string; computerName: string };
}

/** The one table of all requests: what the window may ask for, and who answers. */
export function createIpcHandlers({ startup, runtime, log, about }: HandlerInputs): HandlerTable {
  /** A computer that was activated during the run is ready from then on. */
  function startupStatus(): StartupStatus {
    const identity = runtime?.core.identity();
    if (identity) return { status: 'ready', labName: identity.labName, ...about };
    if (startup.status === 'ready') throw new Error('A ready computer has an identity');
    return startup;
  }

  return {
    [IPC.startup]: async payload => (payload === undefined ? safely(IPC.startup, log, startupStatus) : refuse('INVALID_REQUEST')),
  };
}
