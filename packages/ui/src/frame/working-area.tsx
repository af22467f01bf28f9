import { KeptRow, KeyBarSlot, MailboxDetailTone, NestedTabs, PageChrome, type PageChromeValue } from '@orvane/ui-kit';
import { type ReactNode, type RefObject, useEffect, useRef } from 'react';
import type { ScreenId } from '../menu/screen-table.ts';
import { MenuEntryTabs } from './menu-entry-tabs.tsx';
import { ScreenOrError } from './screen-or-error.tsx';
import type { Screens } from './screen-registry.tsx';
import type { ShellLinks } from './shell-links.ts';
import type { FrameNews } from './use-frame-reads.ts';
import type { Steps } from './use-page-navigation.ts';

type WorkingAreaProps = {
  steps: Steps;
  news: FrameNews;
  screens: Screens;
  labels: Readonly<Record<ScreenId, string>>;
  links: ShellLinks;
  /** Tells the open page where to draw its header. */
  chrome: PageChromeValue;
  keysSlot: HTMLElement | null;
  /** A notice above the page. */
  notice: ReactNode;
};

const HIDDEN: PageChromeValue = { titleShown: false };

/**
 * The area of the open page. If `counterIsKept` is true, the invoices page (`counter`) stays mounted behind other pages, so that
 * its unsaved invoices are kept.
 */
export function WorkingArea({ steps, news, screens, labels, links, chrome, keysSlot, notice }: WorkingAreaProps) {
  const { place, shown, opened, renewals, screenKey, returns, counterIsKept, openRowOf } = steps;
  const counterShows = shown === 'counter';
  const counter = counterIsKept ? screens.invoices : undefined;
  const open = place && !counterShows ? screens[place.screen] : undefined;
  const leftInCounter = useRef<HTMLElement>(null);

  return (
    <MailboxDetailTone value={place?.group.id === 'setup' ? 'paper' : 'ground'}>
      <KeyBarSlot value={keysSlot}>
        <NestedTabs value={true}>
          <main
            ref={useFocusOnArrival(screenKey, returns, counterShows ? leftInCounter : null)}
            tabIndex={-1}
            inert={steps.isLeaving}
            className="flex min-h-60 flex-1 flex-col bg-sheet focus:outline-none"
          >
            {notice}
            {/* The invoices page must stay at the same position with the same React keys, even while it is hidden. Otherwise
                React would reset it, and unsaved invoices would be lost. */}
            {counter && (
              // biome-ignore lint/a11y/noStaticElementInteractions: The handler only remembers which field has the focus.
              <div
                hidden={!counterShows}
                className={AREA}
                onFocus={({ target }) => {
                  leftInCounter.current = target;
                }}
              >
                <div className={COLUMNS}>
                  <PageChrome value={counterShows ? chrome : HIDDEN}>
                    <KeptRow value={openRowOf('invoices')}>
                      <ScreenOrError
                        key={renewals.counter}
                        draw={counter}
                        shell={links.counter}
                        target={counterShows ? opened.target : undefined}
                      />
                    </KeptRow>
                  </PageChrome>
                </div>
              </div>
            )}
            {place && open && (
              <div key={screenKey} className={AREA}>
                <div className={COLUMNS}>
                  <MenuEntryTabs
                    place={place}
                    waits={news}
                    labels={labels}
                    onSelect={screen => steps.askToOpen({ group: place.group.id, entry: place.entry.id, screen })}
                    chrome={chrome}
                  >
                    <KeptRow value={openRowOf(place.screen)}>
                      <ScreenOrError draw={open} shell={links.screen} target={opened.target} />
                    </KeptRow>
                  </MenuEntryTabs>
                </div>
              </div>
            )}
            {!place && <NothingYet />}
          </main>
        </NestedTabs>
      </KeyBarSlot>
    </MailboxDetailTone>
  );
}

const AREA = 'min-h-0 flex-1 scroll-px-3 overflow-x-auto overflow-y-hidden';

/**
 * The size and padding of a page. If the window is narrower than the minimum width, the page scrolls sideways. The minimum width
 * grows with the text size.
 */
const COLUMNS = 'h-full min-w-220 px-4 py-3 has-data-mailbox:p-0';

function NothingYet() {
  return (
    <div className="grid flex-1 place-content-center gap-2 p-8 text-center">
      <h1 className="font-title text-title font-bold">Your screens are coming</h1>
      <p className="text-muted">There is nothing for you here yet. Nothing is wrong with your login.</p>
    </div>
  );
}

/**
 * Moves the focus to a page when it opens, or when the user clicks its name in the menu again. If the page stayed mounted while
 * it was hidden, the field that had the focus last gets it back.
 */
function useFocusOnArrival(screenKey: string | null, returns: number, left: RefObject<HTMLElement | null> | null) {
  const area = useRef<HTMLElement>(null);
  // `returns` counts how often the user came back to the same screen. Each return sets the focus again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useEffect(() => {
    const { activeElement: focused, body } = document;
    // The focus counts only if it is on a visible element. Just after another page has opened, a hidden field of the invoices
    // page may still have the focus.
    const isSomewhere = focused !== body && focused !== area.current && focused?.checkVisibility();
    // If the user clicked a menu entry, the focus moves to the page. If they pressed Enter, the focus stays in the menu, because
    // they may choose another entry.
    const wasClicked = !area.current?.contains(focused) && focused?.matches('button:not(:focus-visible)');
    if (screenKey === null || (isSomewhere && !wasClicked)) return;
    const place = left?.current?.checkVisibility() ? left.current : area.current;
    place?.focus();
  }, [screenKey, returns, left]);
  return area;
}
