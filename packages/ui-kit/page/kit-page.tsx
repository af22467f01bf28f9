/*
 * Frames the whole page, with the chapter list and the theme choice on one side and the chosen
 * chapter on the other. The address hash decides what is shown: a click in the list only writes
 * the hash, the hashchange listener copies it into state, and the state picks the chapter. Links
 * and the browser's back button therefore take the same path as a click.
 */
import { type ComponentType, useEffect, useState } from 'react';
import { ChoiceGroup, SideNav, useAppliedTheme, useThemeChoice } from '../src/index.ts';
import { Buttons } from './chapters/buttons.tsx';
import { Choices } from './chapters/choices.tsx';
import { Days } from './chapters/days.tsx';
import { Dialogs } from './chapters/dialogs.tsx';
import { Fields } from './chapters/fields.tsx';
import { Frames } from './chapters/frames.tsx';
import { Mailboxes } from './chapters/mailboxes.tsx';
import { Marks } from './chapters/marks.tsx';
import { Menus } from './chapters/menus.tsx';
import { Places } from './chapters/places.tsx';
import { Screen } from './chapters/screen.tsx';
import { Sections } from './chapters/sections.tsx';
import { TableStates } from './chapters/table-states.tsx';
import { Tables } from './chapters/tables.tsx';
import { Waits } from './chapters/waits.tsx';

/**
 * A chapter marked whole brings its own full layout and gets no heading, padding or scrolling from
 * the page.
 */
type Chapter = { id: string; label: string; section: string; shows: ComponentType; whole?: boolean };

/**
 * The ids serve as address hashes and as React keys, so they must be unique, and changing one
 * breaks links to that chapter. 'screen' is also the default that KitPage falls back on.
 */
const CHAPTERS: Chapter[] = [
  { id: 'screen', label: 'A whole screen', section: 'Together', shows: Screen, whole: true },
  { id: 'buttons', label: 'Buttons and notices', section: 'Controls', shows: Buttons },
  { id: 'fields', label: 'Fields', section: 'Controls', shows: Fields },
  { id: 'days', label: 'Days', section: 'Controls', shows: Days },
  { id: 'choices', label: 'Choices and filters', section: 'Controls', shows: Choices },
  { id: 'menus', label: 'Menus', section: 'Controls', shows: Menus },
  { id: 'dialogs', label: 'Dialogs', section: 'Controls', shows: Dialogs },
  { id: 'marks', label: 'Marks and figures', section: 'Showing', shows: Marks },
  { id: 'sections', label: 'Sections and grounds', section: 'Showing', shows: Sections },
  { id: 'tables', label: 'Tables', section: 'Showing', shows: Tables },
  { id: 'table-states', label: 'Tables in each state', section: 'Showing', shows: TableStates },
  { id: 'waits', label: 'Waits and hints', section: 'Showing', shows: Waits },
  { id: 'frames', label: 'Pages and keys', section: 'Frames', shows: Frames },
  { id: 'places', label: 'Places and tabs', section: 'Frames', shows: Places },
  { id: 'mailboxes', label: 'Mailbox', section: 'Frames', shows: Mailboxes, whole: true },
];

/** Every component of the kit in each of its states, a chapter at a time; the address names the chapter. */
export function KitPage() {
  useAppliedTheme();
  const { choice, setThemeChoice } = useThemeChoice();
  // Drops the leading '#', so '#tables' gives 'tables' and an address without a hash gives an
  // empty string.
  const [id, setId] = useState(() => window.location.hash.slice(1));
  useEffect(() => {
    const follow = () => setId(window.location.hash.slice(1));
    window.addEventListener('hashchange', follow);
    // Removal needs the very function that was added, which is why it has a name.
    return () => window.removeEventListener('hashchange', follow);
  }, []);
  // An empty hash opens the first chapter. An unknown one finds nothing, so no entry is active and
  // the space beside the list stays empty.
  const chapter = CHAPTERS.find(one => one.id === (id || 'screen'));
  return (
    <div className="grid h-screen grid-cols-[220px_1fr] grid-rows-[minmax(0,1fr)]">
      <div className="grid content-start gap-6 overflow-y-auto py-5 pr-3">
        <p className="px-4 font-title text-title font-bold">Screen kit</p>
        <SideNav
          label="Chapters"
          items={CHAPTERS}
          active={chapter?.id ?? null}
          onSelect={next => {
            // Leaves the state to the listener; setting it here as well would make a second path
            // to keep in step.
            window.location.hash = next;
          }}
        />
        <div className="px-3">
          <ChoiceGroup
            legend="Theme"
            size="sm"
            value={choice}
            onChange={setThemeChoice}
            options={[
              { value: 'system', label: 'Auto' },
              { value: 'light', label: 'Light' },
              { value: 'dark', label: 'Dark' },
            ]}
          />
        </div>
      </div>
      {chapter && <Shown key={chapter.id} {...chapter} />}
    </div>
  );
}

/**
 * The component is renamed with a capital because JSX reads a lower-case tag as an HTML element.
 * The caller keys this by chapter id, so each change of chapter mounts it afresh, with new state
 * and the scroll back at the top.
 */
function Shown({ shows: Components, label, whole }: Chapter) {
  if (whole) {
    return (
      <main aria-label={label} className="min-w-0">
        <Components />
      </main>
    );
  }
  return (
    <main aria-label={label} className="min-w-0 overflow-y-auto border-l bg-sheet px-8 pt-6 pb-16">
      <h1 className="mb-6 font-title text-figure font-bold">{label}</h1>
      <div className="grid max-w-6xl gap-8">
        <Components />
      </div>
    </main>
  );
}
