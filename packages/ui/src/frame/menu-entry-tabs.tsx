import { PageChrome, type PageChromeValue, TabbedCard } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import type { ScreenId } from '../menu/screen-table.ts';
import { screenCount, type Waits } from './menu-counts.ts';
import type { Place } from './navigation.ts';

type UnderTabsProps = {
  place: Place;
  waits: Waits;
  labels: Readonly<Record<ScreenId, string>>;
  onSelect: (screen: ScreenId) => void;
  /**
   * Tells the page whether to show its title, and where to draw its header. Not used if there are tabs, because the header is
   * then drawn beside them.
   */
  chrome: PageChromeValue;
  children: ReactNode;
};

/** Shows the pages of a menu entry as tabs. An entry with a single page has no tabs. */
export function MenuEntryTabs({ place: { entry, screen }, waits, labels, onSelect, chrome, children }: UnderTabsProps) {
  if (entry.screens.length === 1) return <PageChrome value={chrome}>{children}</PageChrome>;
  return (
    <TabbedCard
      label={entry.label}
      items={entry.screens.map(id => ({ id, label: labels[id], count: screenCount(id, waits) }))}
      active={screen}
      onSelect={id => onSelect(id as ScreenId)}
    >
      {children}
    </TabbedCard>
  );
}
