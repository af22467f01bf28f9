/*
 * Draws the top bar from the current place in the menu and turns clicks into requests to open
 * another page. Most groups show their entries in the bar's row; the setup group shows its
 * sections there and the open section's entries in a second row below. Selections go through
 * `steps.askToOpen`, which can wait for saves or ask about unsaved text, so the marked item
 * changes only once `place` does.
 */
import { Notice, SectionBar, SubNav } from '@orvane/ui-kit';
import type { ReactNode, Ref } from 'react';
import { FLAGS, type MenuEntry } from '../menu/menu.ts';
import { SCREENS_CHANGED } from './frame-words.ts';
import { countWaitingTasks } from './menu-counts.ts';
import type { Place } from './navigation.ts';
import type { FrameNews } from './use-frame-reads.ts';
import type { Steps } from './use-page-navigation.ts';

type ShellBarProps = {
  steps: Steps;
  news: FrameNews;
  /** The element in which the open page shows its back arrow. Hidden if the page has none. */
  backSlot: Ref<HTMLDivElement>;
  /**
   * Only hides the slot. Its element stays mounted, so the ref keeps pointing to it while pages
   * with and without a back arrow alternate.
   */
  backShown: boolean;
  /** The element in which the open page shows its buttons. */
  headerSlot: Ref<HTMLDivElement>;
  problem: string | null;
  rowEnd: ReactNode;
  search: ReactNode;
};

/**
 * The bar at the top of the window: the name of the open menu group, links to its pages, the page's own buttons and the search
 * box.
 */
export function ShellBar({ steps, news, backSlot, backShown, headerSlot, problem, rowEnd, search }: ShellBarProps) {
  const { place } = steps;
  return (
    <>
      <div className="flex min-h-13 shrink-0 flex-wrap items-center gap-x-3 gap-y-1.5 border-b bg-paper px-4 py-1.5">
        <div ref={backSlot} hidden={!backShown} />
        {place && (
          <>
            <h2 className="font-title text-title font-bold">{place.entry.id === FLAGS ? 'Flags' : place.group.label}</h2>
            {place.group.id === 'setup' ? (
              <Sections place={place} steps={steps} news={news} />
            ) : (
              <Entries place={place} steps={steps} news={news} />
            )}
          </>
        )}
        <div ref={headerSlot} className="flex min-w-0 flex-auto flex-wrap items-center justify-end gap-2" />
        {steps.hasLostTyping && <Notice tone="problem">{SCREENS_CHANGED}</Notice>}
        {problem && <Notice tone="problem">{problem}</Notice>}
        {rowEnd}
        {search}
      </div>
      {place?.group.id === 'setup' && <OpenSection place={place} steps={steps} news={news} />}
    </>
  );
}

type StripProps = { place: Place; steps: Steps; news: FrameNews };

/**
 * Passes the entry as a list of one, because `countWaitingTasks` adds up a list. `Sections` uses
 * the same function for all entries of a section.
 */
const itemOf = (entry: MenuEntry, news: FrameNews) => ({
  id: entry.id,
  label: entry.label,
  count: countWaitingTasks([entry], news),
});

function Entries({ place: { group, entry }, steps, news }: StripProps) {
  // The rail has its own button for the flags, so they don't appear among the links here.
  const entries = group.entries.filter(({ id }) => id !== FLAGS);
  // No links are shown while the flags are open, nor in the home group when one entry is left.
  // With two home entries the links appear; other groups show them even for a single entry.
  if (entry.id === FLAGS || (group.id === 'home' && entries.length === 1)) return null;
  return (
    <SubNav
      label="Screens"
      items={entries.map(one => itemOf(one, news))}
      active={entry.id}
      onSelect={id => steps.askToOpen({ group: group.id, entry: id })}
    />
  );
}

/**
 * Keeps the menu's order, which matters to `Sections`: it opens the first entry returned here. An
 * undefined section matches the entries that have none.
 */
const inSection = (entries: readonly MenuEntry[], section: string | undefined) =>
  entries.filter(entry => entry.section === section);

function Sections({ place: { group, entry }, steps, news }: StripProps) {
  // A set keeps the order of first appearance, so entries in sections A, B, A give the links A, B.
  const sections = [...new Set(group.entries.map(({ section = '' }) => section))];
  return (
    <SubNav
      label="Sections"
      items={sections.map(section => ({
        id: section,
        label: section,
        count: countWaitingTasks(inSection(group.entries, section), news),
      }))}
      active={entry.section ?? null}
      onSelect={section => steps.askToOpen({ group: group.id, entry: inSection(group.entries, section)[0]?.id })}
    />
  );
}

function OpenSection({ place: { group, entry }, steps, news }: StripProps) {
  const entries = inSection(group.entries, entry.section);
  // A second row with a single link would offer no choice, so it needs at least two entries.
  if (entries.length < 2) return null;
  return (
    <SectionBar
      label="Screens"
      items={entries.map(one => itemOf(one, news))}
      active={entry.id}
      onSelect={id => steps.askToOpen({ group: group.id, entry: id })}
    />
  );
}
