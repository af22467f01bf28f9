import type { Clock } from '../store/index.ts';
import type { SyncTransport } from './sync-transport.ts';

/**
 * Reads the current time by this computer's clock, and by the server's according to its latest response. The latter is null if that
 * response didn't say the time.
 */
export function readBothClocks({ clock, transport }: { clock: Clock; transport: SyncTransport }) {
  const now = clock.now();
  const aheadMs = transport.clockAheadMs?.() ?? null;
  return {
    at: now.toISOString(),
    byServer: aheadMs === null ? null : new Date(now.getTime() - aheadMs).toISOString(),
  };
}
