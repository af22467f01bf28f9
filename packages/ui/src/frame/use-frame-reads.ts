import type { SessionUser } from '@orvane/contracts';
import { hasPermission } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { homeBlocksFor } from '../menu/home-blocks.ts';
import type { Menu } from '../menu/menu.ts';
import type { ScreenId } from '../menu/screen-table.ts';
import { isServerKind, readWaiting, type WaitingItem } from '../overview/waiting-items.ts';
import { isPatientChange } from '../patients/patient-change.ts';
import { labToday } from '../reading/lab-time-zone.ts';
import { useAnswer } from '../reading/use-answer.ts';
import { usePolled } from '../reading/use-polled.ts';
import { notSentLines } from '../sync/not-sent.ts';
import { useSyncWatch } from './use-sync-watch.ts';

type FrameReads = {
  api: Bridge;
  user: SessionUser;
  menu: Menu;
  manualRelease: boolean;
  actingLabId: string | null;
  /** Whether the user is working online at another lab than the one to which this computer belongs. */
  away: boolean;
  onSynced: () => void;
  pollMs: number;
  waitingPollMs: number;
};

/** Loads what the menu and the header show, such as the sync status, the number of waiting tasks and the number of open flags. */
export function useFrameReads({ api, user, menu, manualRelease, actingLabId, away, ...polls }: FrameReads) {
  const { onSynced, pollMs, waitingPollMs } = polls;
  const { permissions } = user;
  const holds = (screen: ScreenId) => menu.groups.some(({ entries }) => entries.some(({ screens }) => screens.includes(screen)));

  const sync = useSyncWatch(api, pollMs, onSynced);
  const { status } = sync;

  // Test updates come from the master catalog and must be reviewed. Their number belongs to this computer's own lab, so it isn't
  // loaded while the user works at another lab.
  const seesTestUpdates = !away && holds('tests') && hasPermission(permissions, 'catalog-tests.manage');
  const testUpdates = usePolled(
    async () => (seesTestUpdates ? api.pendingCatalogTestUpdateReviewCount() : 0),
    pollMs,
    String(seesTestUpdates),
  );

  const { waiting: allKinds } = homeBlocksFor(permissions, { manualRelease });
  const kinds = allKinds.filter(kind => (isServerKind(kind) ? !user.offline : !away));
  const waiting = usePolled(
    () => readWaiting(api, kinds, () => labToday(api, new Date(), away)),
    waitingPollMs,
    `${actingLabId} ${kinds}`,
  );

  const notSent = useAnswer(
    status && status.refused > 0 ? 'not sent' : null,
    // If this request fails, the list of refused changes becomes empty, because the old list may be outdated. The user then sees
    // the reasons for the refusals, which are part of the sync status.
    async () => notSentLines(await api.listConflicts().catch(() => [])),
    `${status?.refused} ${status?.lastSyncedAt}`,
  );
  const openFlags = useAnswer(
    status && holds('flags') ? `open flags of ${actingLabId}` : null,
    () => countOpenFlags(api, !away && (status?.conflicts ?? 0) > 0),
    `${status?.pending} ${status?.conflicts} ${status?.lastSyncedAt}`,
  );
  return {
    status: sync.unreadable ? null : status,
    unreadable: sync.unreadable,
    onSynced: sync.onSynced,
    notSent: notSent.answer ?? undefined,
    openFlags: openFlags.answer ?? 0,
    waiting: waiting.value ?? NOTHING,
    testUpdates: testUpdates.value ?? 0,
    readNow() {
      sync.refresh();
      testUpdates.refresh();
      waiting.refresh();
    },
  };
}

export type FrameNews = Omit<ReturnType<typeof useFrameReads>, 'onSynced' | 'readNow'>;

const NOTHING: readonly WaitingItem[] = [];

/**
 * Counts the open flags, and the changes to patients that the server didn't accept. Errors count as zero, because the Flags page
 * itself reports them.
 */
async function countOpenFlags(api: Pick<Bridge, 'listFlags' | 'listConflicts'>, hasConflicts: boolean): Promise<number> {
  const [flags, changes] = await Promise.all([
    api.listFlags().catch(() => []),
    hasConflicts ? api.listConflicts().catch(() => []) : [],
  ]);
  return flags.filter(({ settled }) => settled === null).length + changes.filter(isPatientChange).length;
}
