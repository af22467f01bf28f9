// Finds out which page is open and where a menu click leads. A click on a menu group opens the page that was last open in that
// group. If that was "Flags" (warnings about records), the page before it opens instead.
import { FLAGS, firstEntry, type Menu, type MenuEntry, type MenuGroup } from '../menu/menu.ts';
import type { GroupId } from '../menu/placements.ts';
import type { ScreenId } from '../menu/screen-table.ts';

export interface Place {
  group: MenuGroup;
  entry: MenuEntry;
  screen: ScreenId;
}

/**
 * What to open: a menu group, and possibly one of its entries and one of that entry's pages. If the entry or page is left out,
 * the last one that was open is used.
 */
export interface Destination {
  group: GroupId;
  entry?: string | undefined;
  screen?: ScreenId | undefined;
}

interface Visited {
  /** The menu group selected last, or null before the first selection. */
  group: GroupId | null;
  /** The menu entry opened last in each group of the menu. */
  entries: Readonly<Partial<Record<GroupId, string>>>;
  /**
   * The menu entry that was open in each group before the user opened Flags. When the user returns to the group, this entry opens
   * again instead of Flags.
   */
  beforeFlags: Readonly<Partial<Record<GroupId, string | undefined>>>;
  /** The page opened last under each menu entry. The keys come from `entryKey`. */
  screens: Readonly<Record<string, ScreenId>>;
}

export const NOWHERE_YET: Visited = { group: null, entries: {}, beforeFlags: {}, screens: {} };

const entryKey = (group: MenuGroup, entry: MenuEntry) => `${group.id}/${entry.id}`;

/**
 * Returns the open page with its menu group and entry. If no page is open yet, returns the user's start page. Returns null if the
 * menu is empty.
 */
export function findCurrentOrStartPlace(menu: Menu, visited: Visited): Place | null {
  const chosen = menu.groups.find(({ id }) => id === visited.group);
  const entry = chosen?.entries.find(({ id }) => id === visited.entries[chosen.id]);
  if (chosen && entry) return placeIn(chosen, entry, visited);
  // After login, or if the menu no longer contains the open page, the user's start page opens.
  const landing = menu.groups.find(({ id }) => id === menu.landing);
  return landing ? placeIn(landing, firstEntry(landing), visited) : null;
}

/**
 * Returns the page to open, or null if the menu lacks the group. If no `entry` is given, the group's last opened entry is used.
 * If the group doesn't contain the entry, the group's first entry is used.
 */
export function findClosestPlace(menu: Menu, visited: Visited, { group: id, entry: wanted, screen }: Destination): Place | null {
  const group = menu.groups.find(one => one.id === id);
  if (!group) return null;
  const last = visited.entries[id] === FLAGS ? visited.beforeFlags[id] : visited.entries[id];
  const entry = group.entries.find(one => one.id === (wanted ?? last)) ?? firstEntry(group);
  return placeIn(group, entry, visited, screen);
}

function placeIn(group: MenuGroup, entry: MenuEntry, { screens }: Visited, wanted?: ScreenId): Place {
  const found = entry.screens.find(one => one === (wanted ?? screens[entryKey(group, entry)]));
  return { group, entry, screen: found ?? entry.screens[0] };
}

export const isSamePlace = (one: Place, other: Place): boolean =>
  one.group.id === other.group.id && one.entry.id === other.entry.id && one.screen === other.screen;

export function visit(visited: Visited, { group, entry, screen }: Place): Visited {
  const before = visited.entries[group.id];
  const entersFlags = entry.id === FLAGS && before !== FLAGS;
  return {
    group: group.id,
    entries: { ...visited.entries, [group.id]: entry.id },
    beforeFlags: entersFlags ? { ...visited.beforeFlags, [group.id]: before } : visited.beforeFlags,
    screens: { ...visited.screens, [entryKey(group, entry)]: screen },
  };
}
