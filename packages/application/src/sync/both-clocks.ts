import type { Clock } from '../store/index.ts';
import type { SyncTransport } from './sync-transport.ts';

/**
 * Returns the current time by this computer's clock (`at`) and by the server's clock (`byServer`). `byServer` is null if the server's
 * latest response didn't contain the time.
 */
export function readBothClocks({ clock, transport }: { clock: Clock; transport: SyncTransport }) {
  const now = clock.now();
  const aheadMs = transport.clockAheadMs?.() ?? null;
  return {
    at: now.toISOString(),
    byServer: aheadMs === null ? null : new Date(now.getTime() - aheadMs).toISOString(),
  };
}
