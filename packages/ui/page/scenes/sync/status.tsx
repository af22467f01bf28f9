import type { SyncStatus } from '@orvane/application';
import { SyncStatusBanner } from '../../../src/sync/sync-status-banner.tsx';
import { CLOCK_AHEAD, IN_STEP, NOT_ALL_SENT } from '../../made-up-lab.ts';
import type { Scene } from '../../scene.ts';

const LINES = [
  'Refund on R1-081126-1432-007 — turned away: This refund was over the limit of the person who gave it.',
  'Report handover on an invoice not on this computer — held behind a change that was turned away',
];

const RETIRED: SyncStatus = { ...IN_STEP, pending: 3, blocked: true, lastError: 'LAB_COMPUTER_RETIRED' };

/**
 * All versions of the sync status that pages use: before the first response, in sync, with a wrong clock, with refused changes, and
 * on a computer that was retired.
 */
export const Forms: Scene = {
  shows: ({ note }) => (
    <>
      {[null, IN_STEP, CLOCK_AHEAD, NOT_ALL_SENT, RETIRED].map((status, index) => (
        <div key={index} className="flex items-start justify-between gap-8 border-b pb-6">
          <SyncStatusBanner status={status} notSent={LINES} onOpenFlags={() => note('openFlags')} />
          <SyncStatusBanner status={status} mode="compact" />
        </div>
      ))}
      <SyncStatusBanner status={null} unreadable />
    </>
  ),
};
