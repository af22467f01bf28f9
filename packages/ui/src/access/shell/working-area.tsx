import { KeyBarSlot, MailboxDetailTone, NestedTabs, PageChrome, type PageChromeValue, TabbedCard } from '@orvane/ui-kit';
import { type ReactNode, useEffect, useRef } from 'react';
import type { Menu } from '../menu/menu.ts';
import type { ScreenId } from '../menu/screen-table.ts';
import type { Screens } from '../screen-registry.tsx';
import { DrawnScreen } from './drawn-screen.tsx';
import { screenCount } from './menu-counts.ts';
import type { Place } from './navigation.ts';
import { placeOfTarget } from './open-targets.ts';
import type { ShellLinks } from './shell-links.ts';
import type { FrameNews } from './use-frame-reads.ts';
import type { Steps } from './use-steps.ts';

type WorkingAreaProps = {
  menu: Menu;
  steps: Steps;
  news: FrameNews;
  screens: Screens;
  labels: Readonly<Record<ScreenId, string>>;
  links: ShellLinks;
  /** Where the open page puts its header line. */
  chrome: PageChromeValue;
  keysSlot: HTMLElement | null;
  /** Stands above the screen. */
  notice: ReactNode;
};

const HIDDEN: PageChromeValue = { titleShown: false };

/** The only part of the window that scrolls: the open screen, and behind it the counter with its unsaved invoices. */
export function WorkingArea({ menu, steps, news, screens, labels, links, chrome, keysSlot, notice }: WorkingAreaProps) {
  const { place, shown, opened, renewals, keepsCounter } = steps;
  const counterShows = shown === 'counter';
  const counter = keepsCounter && placeOfTarget(menu, 'patient-invoice') ? screens.invoices : undefined;
  const open = place && !counterShows ? screens[place.screen] : undefined;
  const screenKey = place && [place.group.id, place.entry.id, place.screen, opened.count, renewals.screen].join();

  return (
    <MailboxDetailTone value={place?.group.id === 'setup' ? 'paper' : 'ground'}>
      <KeyBarSlot value={keysSlot}>
        <NestedTabs value={true}>
          <main
            ref={useFocusOnArrival(screenKey)}
            tabIndex={-1}
            className="flex min-h-0 flex-1 flex-col bg-sheet focus:outline-none"
          >
            {notice}
            {/* The same places and keys whether it shows or not, or its invoices would be lost. */}
            {counter && (
              <div hidden={!counterShows} className={AREA}>
                <PageChrome value={counterShows ? chrome : HIDDEN}>
                  <DrawnScreen
                    key={renewals.counter}
                    draw={counter}
                    shell={links.counter}
                    target={counterShows ? opened.target : undefined}
                  />
                </PageChrome>
              </div>
            )}
            {place && open && (
              <div key={screenKey} className={AREA}>
                <UnderTabs place={place} steps={steps} news={news} labels={labels} chrome={chrome}>
                  <DrawnScreen draw={open} shell={links.screen} target={opened.target} />
                </UnderTabs>
              </div>
            )}
            {!place && <NothingYet />}
          </main>
        </NestedTabs>
      </KeyBarSlot>
    </MailboxDetailTone>
  );
}

const AREA = 'min-h-0 flex-1 px-4 py-3 has-data-mailbox:p-0';

type UnderTabsProps = Pick<WorkingAreaProps, 'steps' | 'news' | 'labels' | 'chrome'> & { place: Place; children: ReactNode };

/** The screens of one entry stand under tabs; a screen that has its entry to itself is named by the bar. */
function UnderTabs({ place: { group, entry, screen }, steps, news, labels, chrome, children }: UnderTabsProps) {
  if (entry.screens.length === 1) return <PageChrome value={chrome}>{children}</PageChrome>;
  return (
    <TabbedCard
      label={entry.label}
      items={entry.screens.map(id => ({ id, label: labels[id], count: screenCount(id, news) }))}
      active={screen}
      onSelect={id => steps.ask({ to: 'place', group: group.id, entry: entry.id, screen: entry.screens.find(one => one === id) })}
    >
      {children}
    </TabbedCard>
  );
}

function NothingYet() {
  return (
    <div className="grid flex-1 place-content-center gap-2 p-8 text-center">
      <h1 className="font-title text-title font-bold">Your screens are coming</h1>
      <p className="text-muted">There is nothing for you here yet. Nothing is wrong with your login.</p>
    </div>
  );
}

/** Where another screen took the place of what had the focus, the keyboard goes on in it. */
function useFocusOnArrival(screenKey: string | null) {
  const area = useRef<HTMLElement>(null);
  useEffect(() => {
    if (screenKey !== null && document.activeElement === document.body) area.current?.focus();
  }, [screenKey]);
  return area;
}
