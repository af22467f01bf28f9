// Builds the menu for a user: its groups, their entries, and the group that opens first.
import type { Release } from './home-blocks.ts';
import { GROUP_LABELS, GROUP_ORDER, type GroupId, LANDING_RULES, PLACEMENTS, type Placement } from './placements.ts';
import { type ScreenId, screensFor } from './screen-table.ts';

export interface MenuEntry {
  id: string;
  label: string;
  /** The heading above this menu entry. Only the entries in the group "Setup" and the entry "Flags" can have one. */
  section?: string | undefined;
  screens: readonly [ScreenId, ...ScreenId[]];
  keywords: readonly string[];
}

export interface MenuGroup {
  id: GroupId;
  label: string;
  entries: readonly [MenuEntry, ...MenuEntry[]];
}

export interface Menu {
  groups: readonly MenuGroup[];
  landing: GroupId | null;
}

/** The id of the menu entry "Flags". `navFor` decides in which group of the menu it appears. */
export const FLAGS = 'flags';

/** The heading above the menu entry "Flags". */
export const ATTENTION_SECTION = 'Needs your attention';

/** Builds the menu for these permissions. `isBuilt` returns whether a page is available. */
export function navFor(
  permissions: readonly string[],
  isBuilt: (screen: ScreenId) => boolean = () => true,
  release: Release = { manualRelease: true },
  companyAdmin = false,
): Menu {
  const offered = screensFor(permissions, release);
  if (companyAdmin) offered.push('labs');
  const built = new Set(offered.filter(isBuilt));

  const entries = new Map(GROUP_ORDER.map(group => [group, entriesOf(PLACEMENTS[group], permissions, built)]));
  const shows = (group: GroupId) => (entries.get(group) ?? []).length > 0;
  const firstShown = (groups: readonly GroupId[]) =>
    LANDING_RULES.find(({ group, when }) => groups.includes(group) && shows(group) && when(permissions))?.group ??
    groups.find(shows);

  if (built.has(FLAGS)) {
    const group = firstShown(GROUP_ORDER.filter(id => id !== 'home')) ?? 'home';
    entries.get(group)?.push(flagsEntry(group === 'home' ? undefined : ATTENTION_SECTION));
  }
  return {
    groups: GROUP_ORDER.flatMap(id => {
      const [first, ...others] = entries.get(id) ?? [];
      return first ? [{ id, label: GROUP_LABELS[id], entries: [first, ...others] as const }] : [];
    }),
    landing: firstShown(GROUP_ORDER) ?? null,
  };
}

function entriesOf(placements: readonly Placement[], permissions: readonly string[], built: ReadonlySet<ScreenId>): MenuEntry[] {
  return placements.flatMap(({ id, label, section, screens, when, keywords = [] }) => {
    const [first, ...others] = screens.filter(screen => built.has(screen));
    if (!first || (when && !when(permissions))) return [];
    return [{ id, label, section, screens: [first, ...others], keywords }];
  });
}

const flagsEntry = (section: string | undefined): MenuEntry => ({
  id: FLAGS,
  label: 'Flags',
  section,
  screens: ['flags'],
  keywords: [],
});

/** Returns the entry that a menu group opens by default. An entry without a section heading is preferred. */
export const firstEntry = ({ entries }: MenuGroup): MenuEntry => entries.find(({ section }) => !section) ?? entries[0];
