/*
 * Shows the kit's navigation parts in labelled specimens: rails, strips, side navigation, tabs and
 * tabbed cards. Places keeps one area id for the rail and one screen id that the strips, the side
 * navigation and both tab sets share, so a choice in one of them moves them all together. The two
 * card components below keep screen ids of their own and do not follow that choice. The state
 * lives in the components alone and starts over when they mount again.
 */
import { useState } from 'react';
import {
  Button,
  DetailPane,
  Mailbox,
  NestedTabs,
  Page,
  Rail,
  RailButton,
  SearchField,
  SectionBar,
  SideNav,
  SubNav,
  TabbedCard,
  Tabs,
} from '../../src/index.ts';
import { Icon } from '../icons.tsx';
import { Specimen } from '../specimen.tsx';

/**
 * The counts cover three cases: zero, a three-digit number and no count at all.
 */
const AREAS = [
  { id: 'desk', label: 'Front desk', icon: <Icon of="desk" />, count: 0 },
  { id: 'bench', label: 'Lab', icon: <Icon of="bench" />, count: 120 },
  { id: 'office', label: 'Office', icon: <Icon of="office" /> },
];

/**
 * The last id holds a space and a dot, so the parts that take these items must cope with both. The
 * other two ids are also written out elsewhere: the side navigation repeats them and CardWithPages
 * tests for 'tests', so a rename has to reach those places too.
 */
const SCREENS = [
  { id: 'invoices', label: 'Invoices' },
  { id: 'tests', label: 'Tests', count: 3 },
  { id: 'price lists.old', label: 'Old prices', count: 0 },
];

export function Places() {
  // Marks the active item of the first rail only. The second rail has no items and a null active
  // id.
  const [area, setArea] = useState('bench');
  const [screen, setScreen] = useState('invoices');
  // Spread into five parts to keep them in step. Their lists differ: choosing 'dues' in the side
  // navigation leaves the strips and tabs with an active id that none of their items has.
  const shared = { active: screen, onSelect: setScreen };
  return (
    <>
      <Specimen name="Rails" className="flex h-96 gap-6">
        <Rail
          label="Work areas"
          brand={<span className="py-4 text-center font-title text-lead font-bold">Lab</span>}
          items={AREAS}
          active={area}
          onSelect={setArea}
          foot={
            <RailButton icon={<Icon of="lock" />} aria-label="Lock (Ctrl+L)">
              Lock
            </RailButton>
          }
        />
        <Rail
          label="Nothing open to this person"
          items={[]}
          active={null}
          onSelect={setArea}
          foot={
            <RailButton icon={<Icon of="flag" />} aria-current="page">
              Flags
            </RailButton>
          }
        />
      </Specimen>
      <Specimen name="Strips" className="grid gap-4">
        <SubNav
          label="Office screens"
          items={SCREENS}
          {...shared}
          end={<span className="text-small text-muted">Synced 10:42</span>}
        />
        <SectionBar label="Sections" items={SCREENS} {...shared} />
      </Specimen>
      <Specimen name="Side navigation" className="w-60">
        <SideNav
          label="Reports"
          items={[
            { id: 'invoices', label: 'Day book', section: 'Daily' },
            { id: 'tests', label: 'All reports' },
            { id: 'dues', label: 'Dues', section: 'Monthly' },
            { id: 'drawer', label: 'Drawer', section: 'Daily' },
          ]}
          {...shared}
        />
      </Specimen>
      <Specimen name="Tabs" className="grid gap-6">
        <Tabs label="Folder tabs" items={SCREENS} {...shared} />
        <Tabs label="Underlined tabs" underline items={SCREENS} {...shared} />
      </Specimen>
      <CardWithPages />
      <CardWithMailbox />
    </>
  );
}

function CardWithPages() {
  const [screen, setScreen] = useState('invoices');
  // Changing tabs does not clear this: after "Open one", a visit to 'tests' and a return, the page
  // still has its way back.
  const [back, setBack] = useState(false);
  // The same element is placed twice below, once bare and once under NestedTabs. Both copies read
  // the screen and the back flag from here, so they change together, while React keeps whatever
  // state lies inside each copy apart.
  const card = (
    <TabbedCard label="Office" items={SCREENS} active={screen} onSelect={setScreen}>
      {screen === 'tests' ? (
        <DetailPane title="Haemoglobin" facts="Haematology" actions={<Button size="sm">Prices</Button>} />
      ) : (
        <Page
          title={screen}
          toolbar={<SearchField label="Search here" placeholder="Name or number" className="w-48" />}
          actions={<Button size="sm">Export</Button>}
          back={back ? { label: 'Back to the list', onBack: () => setBack(false) } : undefined}
        >
          <Button onClick={() => setBack(true)}>Open one</Button>
        </Page>
      )}
    </TabbedCard>
  );
  return (
    <>
      <Specimen name="Tabbed card" className="h-60 rounded-sheet bg-ground p-3">
        {card}
      </Specimen>
      <Specimen name="Tabbed card under tabs" className="h-60 rounded-sheet bg-paper p-3">
        <NestedTabs value={true}>{card}</NestedTabs>
      </Specimen>
    </>
  );
}

function CardWithMailbox() {
  const [screen, setScreen] = useState('invoices');
  // One selection serves the mailboxes of all the tabs. Every tab's page stays mounted and is only
  // hidden, so its inner state outlives a change of tab. '1' is the id of the first item; adding
  // sets null, which leaves nothing selected.
  const [open, setOpen] = useState<string | null>('1');
  return (
    <Specimen name="Mailbox in a tabbed card" className="h-72 rounded-sheet bg-ground p-3">
      <TabbedCard label="Lists" items={SCREENS} active={screen} onSelect={setScreen}>
        {SCREENS.map(({ id, label }) => (
          <div key={id} hidden={id !== screen} className="h-full">
            <Page title={label}>
              <Mailbox
                label={label}
                items={[
                  { id: '1', label: 'Asha Nair', title: 'Asha Nair', detail: '34 F' },
                  { id: '2', label: 'Ravi Menon', title: 'Ravi Menon', detail: '51 M' },
                ]}
                selected={open}
                onSelect={setOpen}
                add={{ label: `New in ${label}`, onAdd: () => setOpen(null) }}
                nothingOpen="Choose one"
              >
                <DetailPane title="Open one" facts="Its facts" />
              </Mailbox>
            </Page>
          </div>
        ))}
      </TabbedCard>
    </Specimen>
  );
}
