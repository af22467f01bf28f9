/*
 * Puts the data table through its states: empty, waiting, totalled, folded, detailed, banded and
 * long. The short tables go through State, which fixes the columns, the row key and the height
 * rule and uses one name for both the specimen and the table. The long ones use DataTable directly
 * inside a box of fixed height.
 */
import { useState } from 'react';
import { Amount, Button, DataTable, type DataTableProps } from '../../src/index.ts';
import { type Invoice, invoices, rupees } from '../lab-data.ts';
import { Reported, Specimen } from '../specimen.tsx';
import { INVOICE_COLUMNS } from './invoice-columns.tsx';

/**
 * The long lists spread this first and then set fill again. The later prop wins, so moving the
 * spread below it would turn fill off.
 */
const SHARED = { columns: INVOICE_COLUMNS, rowKey: (row: Invoice) => row.id, fill: false };

export function TableStates() {
  // Several tables share these six rows. The total is summed here, in paise, from the same array
  // that the table gets, so the two must change together. In the plain table the detail of invoice
  // 2 comes out as false, which leaves one row without any.
  const few = invoices(6);
  return (
    <>
      <State name="Empty table" rows={[]} />
      <State name="Waiting table" rows={few} loading={{ from: 'server', onRetry: () => {} }} />
      <State
        name="Totals and tints"
        rows={few}
        initialSort={{ key: 'billed', dir: 'desc' }}
        totals={{
          label: 'Total',
          cells: { billed: <Amount paise={few.reduce((sum, row) => sum + row.billed, 0)} format={rupees} /> },
        }}
      />
      <Folding />
      <State
        name="Details, plain"
        plain
        surface="card"
        rows={few.slice(0, 3)}
        rowLabel={row => `Invoice ${row.number}`}
        rowDetail={row => row.number !== 2 && <span className="text-small text-muted">Lipid profile, Haemoglobin</span>}
      />
      <State
        name="Banded rows"
        bandRows
        rows={few}
        groupBy={row => row.client}
        rowDetail={() => <span className="text-small text-muted">Lipid profile, Haemoglobin</span>}
      />
      <Endless />
      <OpenFarDown />
      <DayToYear />
    </>
  );
}

/**
 * The omitted props are the ones this wrapper sets itself, so a caller that passes one fails the
 * type check.
 */
function State({ name, ...table }: { name: string } & Omit<DataTableProps<Invoice>, 'label' | 'columns' | 'rowKey' | 'fill'>) {
  return (
    <Specimen name={name} className="grid">
      <DataTable {...SHARED} {...table} label={name} />
    </Specimen>
  );
}

function Folding() {
  // Holds the client names of the folded groups. A toggle filters the name out and adds it back
  // only if it was not there: folding a second client gives both names, and toggling 'City Clinic'
  // then leaves just the second. It builds a new Set each time, since React skips an update that
  // returns the same object.
  const [collapsed, setCollapsed] = useState<ReadonlySet<string>>(new Set(['City Clinic']));
  return (
    <State
      name="Folding groups"
      rows={invoices(12)}
      pageSize={5}
      groupBy={row => row.client}
      collapsed={collapsed}
      onToggleGroup={group =>
        setCollapsed(before => new Set([...before].filter(one => one !== group).concat(before.has(group) ? [] : group)))
      }
    />
  );
}

function Endless() {
  // Grows from 30 to 60 to 90 and stops there. At the cap the setter returns the number it was
  // given, so further calls change nothing.
  const [count, setCount] = useState(30);
  return (
    <Specimen name="List that loads more" className="grid gap-2">
      <Reported calls={[count]} />
      <div className="h-72">
        <DataTable
          {...SHARED}
          fill
          label="List that loads more"
          pageSize={0}
          rows={invoices(count)}
          onEndReached={() => setCount(before => Math.min(before + 30, 90))}
        />
      </div>
    </Specimen>
  );
}

function OpenFarDown() {
  // Starts on a row near the end of 150, far outside what the box can show at once. The button
  // clears the selection, and nothing here sets another.
  const [open, setOpen] = useState<string | null>('invoice-140');
  return (
    <Specimen name="Long list, open far down" className="grid gap-2">
      <Button size="sm" onClick={() => setOpen(null)}>
        Close invoice 140
      </Button>
      <div className="h-72">
        <DataTable
          {...SHARED}
          fill
          label="Long list"
          pageSize={0}
          rows={invoices(150)}
          rowLabel={row => `Invoice ${row.number}`}
          selectedKey={open}
        />
      </div>
    </Specimen>
  );
}

function DayToYear() {
  // Ten invoice numbers make a day: 10 falls in "Day 1", 11 in "Day 2" and 1200 in "Day 120". The
  // selected key is fixed, so it is already set when the long list arrives.
  const [count, setCount] = useState(6);
  return (
    <Specimen name="Days by the thousand" className="grid gap-2">
      <Button size="sm" onClick={() => setCount(1200)}>
        Show a year
      </Button>
      <div className="h-72">
        <DataTable
          {...SHARED}
          fill
          label="Year"
          pageSize={0}
          rows={invoices(count)}
          rowLabel={row => `Invoice ${row.number}`}
          groupBy={row => `Day ${Math.ceil(row.number / 10)}`}
          selectedKey="invoice-1000"
        />
      </div>
    </Specimen>
  );
}
