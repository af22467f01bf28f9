// Decides which pages are available after the user has switched from this computer's own lab to another lab's data.
import type { ScreenId } from './screen-table.ts';

type Labs = {
  /** The id of this computer's own lab. Known only with an online login. */ homeLabId?: string | null;
  actingLabId: string | null;
};

export const isAway = ({ homeLabId, actingLabId }: Labs): boolean =>
  Boolean(homeLabId) && actingLabId !== null && actingLabId !== homeLabId;

/** Pages that show records stored on this computer. These records always belong to the computer's own lab. */
export const LOCAL_SCREENS: readonly ScreenId[] = [
  'home',
  'to-collect',
  'worklist',
  'by-run',
  'approvals',
  'revised',
  'invoices',
  'report-handover',
  'day-book',
  'cash-count',
  'patients',
];

/**
 * Most pages that show records stored on this computer disappear after the user has switched to another lab. These pages stay,
 * and load the other lab's data from the server.
 */
export const AWAY_KEPT: readonly ScreenId[] = ['day-book'];

/**
 * Returns the available pages. After the user has switched to another lab, most pages that show this computer's own records are
 * left out.
 */
export function shownWhere<Screen>(
  away: boolean,
  screens: Readonly<Partial<Record<ScreenId, Screen>>>,
): Readonly<Partial<Record<ScreenId, Screen>>> {
  if (!away) return screens;
  const shown = { ...screens };
  for (const id of LOCAL_SCREENS) if (!AWAY_KEPT.includes(id)) delete shown[id];
  return shown;
}
