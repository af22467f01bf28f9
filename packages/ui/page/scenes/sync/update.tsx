/*
 * Shows the update banner against a made-up update that changes state when a step is requested.
 * Each scene passes `offer` only the fields that differ.
 */
import type { UpdateStatus } from '@orvane/requests';
import { UpdateBanner } from '../../../src/sync/update-banner.tsx';
import type { Scene } from '../../scene.ts';

/** A new version is available. Each step of the update succeeds immediately. */
function offer(changes: Partial<UpdateStatus>): Scene {
  // Belongs to one call of `offer`, so the scenes don't affect each other.
  let status: UpdateStatus = {
    state: 'available',
    appName: 'Orvane',
    platform: 'win',
    version: '1.5.0',
    progress: 0,
    failure: null,
    required: false,
    ...changes,
  };
  // Returns a handler, so nothing changes until the request comes. It also clears `failure`: after
  // 'DAMAGED', a new download ends in 'ready' without the old failure.
  const become = (state: UpdateStatus['state']) => () => {
    status = { ...status, state, failure: null };
  };
  return {
    answers: {
      // A function, because a plain value would stay at the first status.
      updateStatus: () => status,
      downloadUpdate: become('ready'),
      installUpdate: become('opened'),
      quitForUpdate: undefined,
    },
    shows: ({ api }) => <UpdateBanner api={api} />,
  };
}

export const OnWindows = offer({});
export const OnMac = offer({ platform: 'mac' });
export const Required = offer({ required: true });
export const Downloading = offer({ state: 'downloading', progress: 0.479 });
export const Damaged = offer({ state: 'failed', failure: 'DAMAGED' });
export const Nothing = offer({ state: 'none', version: null });
