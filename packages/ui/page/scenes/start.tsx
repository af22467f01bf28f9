// What the window shows from its start until someone may log in.
import type { FirstSyncStep, SyncStatus } from '@orvane/application';
import type { StartupStatus, UpdateStatus } from '../../../../src/shared/index.ts';
import { App } from '../../src/app.tsx';
import type { Answers } from '../made-up-bridge.ts';
import type { Scene } from '../scene.ts';
import { USUAL_ANSWERS } from '../usual-answers.ts';

const start = (startup: StartupStatus, answers: Answers = {}): Scene => ({
  whole: 'page',
  answers: { startup, ...answers },
  shows: ({ api }) => <App api={api} />,
});

export const NewComputer = start({ status: 'activation-needed', serverUrl: 'https://sync.kayal.example:8443/lab' });
export const SetupNeeded = start({
  status: 'setup-needed',
  configPath: 'C:\\Users\\frontdesk\\AppData\\Roaming\\orvane\\lab-config.json',
  problems: ['serverUrl must be an https address', 'the file holds an unknown field "server"'],
});
export const NoEncryption = start({ status: 'encryption-unavailable' });
export const DatabaseTooNew = start({ status: 'database-too-new' });
export const DatabaseError = start({ status: 'database-error', code: 'SQLITE_NOTADB' });

const IDS = ['records', 'staff', 'tests', 'invoicing', 'reports'] as const;
const COUNTS = [125_000, 1, 642, 38, null];

const UPDATE: UpdateStatus = {
  state: 'available',
  appName: 'Orvane',
  platform: 'win',
  version: '1.4.2',
  progress: 0,
  failure: null,
  required: true,
};

type CopyOptions = { state: FirstSyncStep['state']; busyMs?: number; status?: Partial<SyncStatus> };

/** Two steps of the first copy are done, and the third is in this state. */
function firstCopy({ state, busyMs = 0, status = {} }: CopyOptions): Scene {
  const usual = USUAL_ANSWERS.syncStatus as SyncStatus;
  const syncStatus = (): SyncStatus => ({
    ...usual,
    ...status,
    firstSync: {
      steps: IDS.map((id, place) => ({
        id,
        state: place < 2 ? 'done' : place === 2 ? state : 'waiting',
        count: (place < 2 && COUNTS[place]) || null,
        busySince: place === 2 && state === 'busy' ? new Date(Date.now() - busyMs).toISOString() : null,
      })),
    },
  });
  const computer: StartupStatus = {
    status: 'ready',
    labName: 'Kayal Diagnostics',
    appVersion: '1.4.1',
    computerName: 'FRONT-1',
  };
  return start(computer, { syncStatus, syncNow: undefined, updateStatus: UPDATE });
}

export const FirstCopy = firstCopy({ state: 'busy' });
export const FirstCopySlow = firstCopy({ state: 'busy', busyMs: 8000 });
export const FirstCopyStopped = firstCopy({ state: 'failed', status: { lastError: 'SERVER_ERROR' } });
export const FirstCopyOffline = firstCopy({ state: 'failed', status: { online: false, lastError: 'OFFLINE' } });
export const FirstCopyHeldForUpdate = firstCopy({ state: 'failed', status: { upgradeRequired: true } });
