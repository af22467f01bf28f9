// Where a person is in the menu, and where a step leads them. What was open in each group is remembered, so that coming
// back to it goes on there.
import { FLAGS, firstEntry, type Menu, type MenuEntry, type MenuGroup } from './menu/menu.ts';
import type { GroupId } from './menu/placements.ts';
import type { ScreenId } from './menu/screen-table.ts';

export interface Place {
  group: MenuGroup;
  entry: MenuEntry;
  screen: ScreenId;
}

/** What a step asks for; what it leaves open is as it was last. */
export interface Destination {
  group: GroupId;
  entry?: string | undefined;
  screen?: ScreenId | undefined;
}

interface Visited {
  /** The group chosen last; none until the person goes anywhere. */
  group: GroupId | null;
  /** The entry open last in each group. */
  entries: Readonly<Partial<Record<GroupId, string>>>;
  /** The entry that was open there before the flags, to which leaving them goes back. */
  beforeFlags: Readonly<Partial<Record<GroupId, string | undefined>>>;
  /** The screen open last in each entry, by `entryKey`. */
  screens: Readonly<Record<string, ScreenId>>;
}

export const NOWHERE_YET: Visited = { group: null, entries: {}, beforeFlags: {}, screens: {} };

const entryKey = (group: MenuGroup, entry: MenuEntry) => `${group.id}/${entry.id}`;

/** Null when the menu holds nothing. */
export function openPlace(menu: Menu, visited: Visited): Place | null {
  const chosen = menu.groups.find(({ id }) => id === visited.group);
  const entry = chosen?.entries.find(({ id }) => id === visited.entries[chosen.id]);
  if (chosen && entry) return placeIn(chosen, entry, visited);
  // The start, and a menu that no longer holds the place.
  const landing = menu.groups.find(({ id }) => id === menu.landing);
  return landing ? placeIn(landing, firstEntry(landing), visited) : null;
}

/** Null for a group that the menu does not hold; an unknown entry stands for the group's first. */
export function placeFor(menu: Menu, visited: Visited, { group: id, entry: wanted, screen }: Destination): Place | null {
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
