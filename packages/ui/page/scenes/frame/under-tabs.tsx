/*
 * Draws the tabs of one menu entry around a small page, without the rest of the frame. The open
 * tab is fixed at "tests": choosing another only writes a note, and the page below stays.
 */
import { Button, Page } from '@orvane/ui-kit';
import { MenuEntryTabs } from '../../../src/frame/menu-entry-tabs.tsx';
import { SCREEN_LABELS } from '../../../src/menu/screen-table.ts';
import type { Scene } from '../../scene.ts';

/**
 * The same object serves as the group's entry and as the chosen one, so the two can't differ.
 */
const ENTRY = { id: 'catalog', label: 'Catalog', screens: ['tests', 'packages'], keywords: [] } as const;

/** A menu entry with two pages. */
export const TwoScreens: Scene = {
  whole: true,
  shows: ({ note }) => (
    <div className="h-full p-3">
      <MenuEntryTabs
        place={{ group: { id: 'setup', label: 'Setup', entries: [ENTRY] }, entry: ENTRY, screen: 'tests' }}
        waits={{ waiting: [], testUpdates: 12 }}
        labels={SCREEN_LABELS}
        onSelect={screen => note('select', screen)}
        chrome={{ titleShown: false }}
      >
        <Page title="Tests" actions={<Button size="sm">New test</Button>}>
          The tests
        </Page>
      </MenuEntryTabs>
    </div>
  ),
};
