// A person may look at another lab online, while this computer goes on belonging to its own.
import type { ScreenId } from './screen-table.ts';

type Labs = { /** Known only with an online login. */ homeLabId?: string | null; actingLabId: string | null };

export const isAway = ({ homeLabId, actingLabId }: Labs): boolean =>
  Boolean(homeLabId) && actingLabId !== null && actingLabId !== homeLabId;

/** The screens that show this computer's own records, which are always those of its own lab. */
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

/** The day book is told that the person is away, and reads the other lab's. */
export const AWAY_KEPT: readonly ScreenId[] = ['day-book'];

/** The screens that can be offered there. */
export function shownWhere<Screen>(
  away: boolean,
  screens: Readonly<Partial<Record<ScreenId, Screen>>>,
): Readonly<Partial<Record<ScreenId, Screen>>> {
  if (!away) return screens;
  const shown = { ...screens };
  for (const id of LOCAL_SCREENS) if (!AWAY_KEPT.includes(id)) delete shown[id];
  return shown;
}
