/*
 * Drives a full Mailbox with generated invoices, so that its list, folding, sorting control, side
 * pane and detail can be tried together. The state here decides which rows exist, and the rows
 * become the items shown in the list; the open invoice is looked up from the same rows by id.
 * Buttons at the top act as a colleague who finishes or adds invoices while the list is in use.
 * Selections and actions are written to a log.
 */
import { useRef, useState } from 'react';
import {
  Amount,
  Button,
  DateStepper,
  DetailPane,
  Fact,
  Facts,
  FilterPills,
  Mailbox,
  type MailboxHandle,
  type MailboxItem,
  Pill,
  SearchField,
  Section,
  SectionCards,
} from '../../src/index.ts';
import { Icon } from '../icons.tsx';
import { invoices, rupees } from '../lab-data.ts';
import { Reported } from '../specimen.tsx';

/**
 * Generated once, when the module loads, so ids and figures stay the same from one render to the
 * next.
 */
const ROWS = invoices(24);
const MANY_ROWS = invoices(400);
/**
 * The prefix gives these rows ids of their own, so they can stand in one list with the generated
 * ones without sharing a React key or a selection.
 */
const NEW_ROWS = invoices(3).map(row => ({ ...row, id: `new-${row.number}`, client: 'Walk-in' }));

export function Mailboxes() {
  const [selected, setSelected] = useState<string | null>(null);
  // The headings that are folded now. Folding a heading in the list takes it out, and any other is
  // appended.
  const [folded, setFolded] = useState<string[]>([]);
  const [shape, setShape] = useState<string | null>(null);
  const [sort, setSort] = useState('new');
  const [day, setDay] = useState('2026-11-12');
  const [calls, setCalls] = useState<string[]>([]);
  // Ids rather than rows, so a finished invoice stays away when the shape changes and the rows are
  // built again.
  const [finished, setFinished] = useState<readonly string[]>([]);
  const [added, setAdded] = useState(0);
  // Gives the button in the detail pane a way to move the focus back to the list through the
  // handle.
  const list = useRef<MailboxHandle>(null);
  // Appends through an updater, so two entries logged before the next render are both kept.
  const log = (call: string) => setCalls(before => [...before, call]);

  // Added rows come first, then the long or the ordinary set, and finished ids are removed last,
  // so a row just added can be finished too. Since slice stops at the end, pressing Add one a
  // fourth time brings no further row.
  const rows = [...NEW_ROWS.slice(0, added), ...(shape === 'long' ? MANY_ROWS : ROWS)].filter(({ id }) => !finished.includes(id));
  // The row number picks the special cases: 2, 7 and 12 have no heading, 3 is muted, and 4 has an
  // action. The pill reads Ready for null hours; 5 hours is critical and 6 is soon.
  const items: MailboxItem[] = rows.map(row => ({
    id: row.id,
    label: `Invoice ${row.number}, ${row.patient}`,
    title: row.patient,
    aside: <Amount paise={row.billed} format={rupees} />,
    detail: `${row.number} · ${row.client}`,
    status: (
      <Pill tone={row.hours === null ? 'ok' : row.hours < 6 ? 'critical' : 'soon'}>
        {row.hours === null ? 'Ready' : 'Waiting'}
      </Pill>
    ),
    heading: row.number % 5 === 2 ? undefined : row.client,
    muted: row.number === 3,
    actions: row.number === 4 ? [{ label: 'Close', icon: <Icon of="remove" />, onSelect: () => log('closed') }] : undefined,
  }));
  // Undefined when nothing is selected, and also when the selected invoice has been finished. The
  // pane then falls back to its 'New invoice' title, and the facts and amounts are left out.
  const open = rows.find(row => row.id === selected);
  return (
    <div className="flex h-full flex-col">
      <div className="flex items-center gap-3 border-b bg-sheet px-4 py-2">
        <FilterPills
          label="Shape"
          size="sm"
          items={['empty', 'long', 'wide', 'narrow', 'side'].map(id => ({ id, label: id }))}
          active={shape}
          onChange={setShape}
        />
        <div role="group" aria-label="A colleague" className="flex gap-1.5">
          <Button size="xs" onClick={() => setFinished([...finished, ...items.slice(0, 1).map(({ id }) => id)])}>
            Finish the first
          </Button>
          <Button size="xs" onClick={() => setAdded(added + 1)}>
            Add one
          </Button>
        </div>
        <Reported calls={calls} />
      </div>
      <div className="min-h-0 flex-1">
        <Mailbox
          ref={list}
          label="Invoices"
          items={shape === 'empty' ? [] : items}
          view={[shape, sort]}
          selected={selected}
          onSelect={(id, how) => {
            setSelected(id);
            // The way of selecting is logged with the id, so the log tells apart the different
            // values of how that Mailbox reports.
            log(`${how} ${id}`);
          }}
          toolbar={<SearchField label="Search invoices" placeholder="Patient, phone or number" />}
          lead={shape === 'narrow' ? <DateStepper today="2026-11-08" quiet label="Day" value={day} onChange={setDay} /> : 'Today'}
          sort={
            shape === 'narrow'
              ? undefined
              : {
                  value: sort,
                  options: [
                    { value: 'new', label: 'Newest' },
                    { value: 'due', label: 'Due first' },
                  ],
                  onChange: setSort,
                }
          }
          add={{ label: 'New', onAdd: () => log('new'), title: 'New invoice (Ctrl+N)', keys: 'Control+N', place: 'list' }}
          folded={folded}
          onFold={heading => setFolded(folded.includes(heading) ? folded.filter(one => one !== heading) : [...folded, heading])}
          empty="No invoices on this day."
          nothingOpen="Choose an invoice to see it (↑ ↓ moves)"
          footer={`${items.length} invoices`}
          wide={shape === 'wide'}
          narrow={shape === 'narrow'}
          side={shape === 'side' && <p>The patient’s earlier invoices.</p>}
        >
          <DetailPane
            title={open?.patient ?? 'New invoice'}
            facts={open && `${open.number} · ${open.client} · ${open.day}`}
            actions={
              <Button size="sm" onClick={() => list.current?.focusList()}>
                To the list
              </Button>
            }
          >
            <SectionCards>
              <Section title="Payment">
                <Facts>
                  <Fact label="Billed" value={open && <Amount paise={open.billed} format={rupees} />} />
                  <Fact label="Paid" value={open && <Amount paise={open.paid} format={rupees} />} />
                </Facts>
              </Section>
            </SectionCards>
          </DetailPane>
        </Mailbox>
      </div>
    </div>
  );
}
