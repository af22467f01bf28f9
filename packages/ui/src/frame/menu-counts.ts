// Calculates the numbers of waiting tasks that the menu shows.
import type { WaitingKind } from '../menu/home-blocks.ts';
import type { MenuEntry } from '../menu/menu.ts';
import type { GroupId } from '../menu/placements.ts';
import type { ScreenId } from '../menu/screen-table.ts';
import { waitingCount } from '../overview/waiting-items.ts';
import type { FrameNews } from './use-frame-reads.ts';

export type Waits = Pick<FrameNews, 'waiting' | 'testUpdates'>;

const countOf = ({ waiting }: Waits, wanted: WaitingKind) => waitingCount(waiting.filter(({ kind }) => kind === wanted));

/**
 * Home counts waiting items of all kinds, and the approve group only those of kind `result`. Other
 * groups get 0.
 */
export function getGroupBadgeCount(group: GroupId, waits: Waits): number {
  if (group === 'home') return waitingCount(waits.waiting);
  return group === 'approve' ? countOf(waits, 'result') : 0;
}

/**
 * Test updates are a ready number, while discounts are counted from the waiting items. Other
 * screens get 0.
 */
export function screenCount(screen: ScreenId, waits: Waits): number {
  if (screen === 'discount-approvals') return countOf(waits, 'discount');
  return screen === 'tests' ? waits.testUpdates : 0;
}

/**
 * Adds up the counts of all screens in the entries: 2 discounts and 5 test updates give 7. A
 * screen listed in two entries counts twice.
 */
export const countWaitingTasks = (entries: readonly MenuEntry[], waits: Waits): number =>
  entries.flatMap(({ screens }) => screens).reduce((sum, screen) => sum + screenCount(screen, waits), 0);
