/*
 * Builds a whole working screen out of kit parts: a rail, a search line, a section bar, a tabbed
 * card with an invoice table and the opened invoice beside it, and a key bar. The status filter
 * and the opened row are the choices kept in state; the remaining handlers do nothing. The filter
 * narrows the rows given to the table, and a row opened there goes straight to the panel at its
 * side. The footer element travels through state into KeyBarSlot, which surrounds the card and the
 * key bar.
 */
import { useState } from 'react';
import {
  Amount,
  Button,
  CountBadge,
  DataTable,
  FilterPills,
  KeyBar,
  KeyBarSlot,
  MainActions,
  mainButton,
  NestedTabs,
  Page,
  PillMenu,
  Rail,
  RailButton,
  RowMenu,
  SearchField,
  SectionBar,
  StatusLamp,
  sideButton,
  TabbedCard,
  UserMenu,
} from '../../src/index.ts';
import { Icon } from '../icons.tsx';
import { type Invoice, invoices, rupees } from '../lab-data.ts';
import { INVOICE_COLUMNS } from './invoice-columns.tsx';

/**
 * Made once when the module loads, so filtering and opening work on the same row objects at every
 * render. The count of 84 on the "Today" tab is written by hand and has to change along with this
 * number.
 */
const ROWS = invoices(84);

/**
 * Each pill pairs its label with the test that picks its rows. Five hours left is late, null is
 * ready, and six or more falls under "All" alone, so the late and ready counts need not add up to
 * the total. The null test must come first: in a comparison null counts as 0, and 0 < 6 would make
 * each ready row late as well.
 */
const STATUSES: { id: string; label: string; holds: (row: Invoice) => boolean }[] = [
  { id: 'all', label: 'All', holds: () => true },
  { id: 'late', label: 'Late', holds: row => row.hours !== null && row.hours < 6 },
  { id: 'ready', label: 'Ready', holds: row => row.hours === null },
];

/** How the parts stand together in a working day. */
export function Screen() {
  // Null during the first render, because React hands over the footer element only after it is in
  // the page. The setter serves as the ref, so the arrival of the element causes a second render
  // that passes it on; a plain ref object would change without one.
  const [slot, setSlot] = useState<HTMLElement | null>(null);
  // Holds an id from STATUSES. When the pills report null, the handler falls back to 'all', and an
  // id that is not found lets every row through. The pill counts are taken from ROWS and not from
  // the filtered rows, so they stay the same whichever pill is chosen.
  const [status, setStatus] = useState('all');
  // Keeps the row itself and not its id, so the side panel needs no lookup and goes on showing an
  // invoice that the filter has taken out of the table. Open a late invoice, then choose "Ready":
  // the panel still has it. The optional reads below cover an absent row.
  const [open, setOpen] = useState(ROWS[3]);
  // Parts that get this handler have a fixed active id, so a click leaves them where they are.
  const stay = () => {};
  // Shared by the page's menu and the menu of each table row. The items do not learn which row
  // they were opened from; only the menu's label names the invoice.
  const menu = [
    { label: 'Print', onSelect: stay },
    { label: 'Cancel invoice', danger: true, onSelect: stay },
  ];
  // A flex item does not shrink below its content by default. The min-w-0 and min-h-0 classes lift
  // that limit, without which a wide or long table could push the layout past the window.
  return (
    <div className="flex h-full">
      <Rail
        label="Work areas"
        brand={<span className="py-4 text-center font-title text-lead font-bold">Lakeside</span>}
        active="desk"
        onSelect={stay}
        items={[
          { id: 'desk', label: 'Front desk', icon: <Icon of="desk" /> },
          { id: 'bench', label: 'Lab', icon: <Icon of="bench" />, count: 7 },
          { id: 'office', label: 'Office', icon: <Icon of="office" /> },
          { id: 'setup', label: 'Setup', icon: <Icon of="setup" /> },
        ]}
        foot={
          <>
            <RailButton icon={<Icon of="lock" />}>Lock</RailButton>
            <div className="grid place-items-center py-3">
              <UserMenu compact name="Asha Nair" items={[{ label: 'Log out', onSelect: stay }]} />
            </div>
          </>
        }
      />
      <div className="flex min-w-0 flex-1 flex-col">
        <div className="flex items-center gap-3 px-4 py-2">
          <SearchField
            label="Search everything"
            placeholder="Search patients, invoices and tests (Ctrl+K)"
            tone="recessed"
            className="w-96"
          />
          <span className="ml-auto inline-flex items-center gap-1.5 text-small text-muted">
            <StatusLamp tone="ok" size="sm" /> Synced 10:42
          </span>
          <Button variant="nav" size="sm" aria-label="Flags, 2">
            Flags <CountBadge count={2} />
          </Button>
        </div>
        <SectionBar
          label="Front desk"
          active="invoices"
          onSelect={stay}
          items={[
            { id: 'invoices', label: 'Invoices' },
            { id: 'patients', label: 'Patients' },
            { id: 'collect', label: 'Collect', count: 3 },
          ]}
        />
        <KeyBarSlot value={slot}>
          <div className="min-h-0 flex-1 p-3">
            <TabbedCard
              label="Invoices"
              active="day"
              onSelect={stay}
              items={[
                { id: 'day', label: 'Today', count: 84 },
                { id: 'owed', label: 'Owed' },
              ]}
            >
              <NestedTabs value={true}>
                <Page
                  title="Invoices"
                  toolbar={
                    <>
                      <FilterPills
                        label="Status"
                        size="sm"
                        active={status}
                        onChange={id => setStatus(id ?? 'all')}
                        items={STATUSES.map(({ id, label, holds }) => ({ id, label, count: ROWS.filter(holds).length }))}
                      />
                      <PillMenu
                        label="More filters"
                        size="sm"
                        sections={[{ label: 'Payment', options: [{ id: 'owed', label: 'Owed' }], active: null, onChange: stay }]}
                      />
                    </>
                  }
                  actions={<RowMenu label="More for invoices" items={menu} />}
                >
                  <div className="flex h-full gap-3">
                    <div className="min-w-0 flex-1">
                      <DataTable
                        label="Invoices"
                        columns={INVOICE_COLUMNS}
                        rows={ROWS.filter(STATUSES.find(({ id }) => id === status)?.holds ?? (() => true))}
                        rowKey={row => row.id}
                        selectedKey={open?.id ?? null}
                        onRowOpen={setOpen}
                        actions={row => <RowMenu label={`More for invoice ${row.number}`} items={menu} />}
                      />
                    </div>
                    <aside className="flex w-60 shrink-0 flex-col gap-3 rounded-sheet border bg-paper p-4">
                      <h2 className="font-title text-title font-bold">{open?.patient}</h2>
                      <p className="text-small text-muted">
                        {open?.number} · {open?.client}
                      </p>
                      <p className="text-figure font-semibold">
                        <Amount paise={open?.billed ?? 0} format={rupees} />
                      </p>
                      <MainActions layout="column">
                        <Button className={sideButton}>Print</Button>
                        <Button variant="primary" className={mainButton}>
                          Take payment
                        </Button>
                      </MainActions>
                    </aside>
                  </div>
                </Page>
              </NestedTabs>
            </TabbedCard>
          </div>
          <KeyBar
            label="Invoice keys"
            keys={[
              { key: 'Tab', text: 'Next invoice' },
              { key: 'Enter', text: 'Open' },
            ]}
          />
        </KeyBarSlot>
        <footer ref={setSlot} className="flex min-h-8.5 items-center bg-rail px-3" />
      </div>
    </div>
  );
}
