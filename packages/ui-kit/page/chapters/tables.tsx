/*
 * Uses the data table as a working list in three ways: a searchable invoice list, a choice made
 * inside a dialog, and channels edited in place. The rows, the selection and the edit row are
 * handed in from state, and the table's handlers change that state in turn. Each list also adds
 * what happened to an array of calls and passes it to Reported, so the order in which the handlers
 * ran can be followed.
 */
import { useMemo, useState } from 'react';
import { Button, DataTable, Dialog, IconButton, SearchField, type TableEditRow, TextField, ValueField } from '../../src/index.ts';
import { Icon } from '../icons.tsx';
import { type Invoice, invoices } from '../lab-data.ts';
import { Reported, Specimen } from '../specimen.tsx';
import { INVOICE_COLUMNS } from './invoice-columns.tsx';

export function Tables() {
  return (
    <>
      <InvoiceList />
      <Chooser />
      <EditedList />
    </>
  );
}

/** `?rows=5000` in the address gives the list that many rows. */
const ROWS = Number(new URLSearchParams(window.location.search).get('rows') ?? 120);

function InvoiceList() {
  // Built once for each mount, as the number of rows is fixed when the module loads. Without the
  // memo every letter typed in the search would make the whole list again, which tells with
  // thousands of rows.
  const all = useMemo(() => invoices(ROWS), []);
  const [search, setSearch] = useState('');
  // Set from two sides: by opening a row, and by the button that names invoice 70 from outside the
  // table. The search may have filtered that row out, in which case the key matches none of the
  // rows given.
  const [open, setOpen] = useState<string | null>(null);
  const [grouped, setGrouped] = useState(false);
  // Opening invoice 5 adds '5' and its note button adds 'action 5', so a press that reached both
  // handlers would leave both entries.
  const [calls, setCalls] = useState<string[]>([]);
  // Null means that there is no note row, and an empty string means an open row with nothing typed
  // yet. The tests below therefore compare with null; a plain truth test would close the row as
  // soon as its text was cleared.
  const [draft, setDraft] = useState<string | null>(null);
  // Both sides are put in lower case, so 'ASHA' finds 'Asha'. An empty search keeps all rows,
  // since every string includes the empty one.
  const rows = all.filter(row => row.patient.toLowerCase().includes(search.toLowerCase()));
  return (
    <Specimen name="Invoices" className="grid gap-2">
      <div className="flex items-center gap-2">
        <SearchField
          label="Search invoices"
          placeholder="Patient"
          value={search}
          onChange={event => setSearch(event.target.value)}
          className="w-60"
        />
        <Button size="sm" onClick={() => setGrouped(!grouped)}>
          {grouped ? 'Ungroup' : 'Group by client'}
        </Button>
        <Button size="sm" onClick={() => setOpen('invoice-70')}>
          Open invoice 70
        </Button>
        <Button size="sm" onClick={() => setDraft(draft === null ? '' : null)}>
          Note a patient
        </Button>
        <Reported calls={calls} />
      </div>
      <div className="h-120">
        <DataTable
          label="Invoices"
          columns={INVOICE_COLUMNS}
          rows={rows}
          rowKey={row => row.id}
          rowLabel={row => `Invoice ${row.number}`}
          selectedKey={open}
          resetKey={search}
          groupBy={grouped ? row => row.client : undefined}
          edit={
            draft === null
              ? undefined
              : {
                  key: null,
                  label: 'New note',
                  cells: {
                    patient: (
                      <TextField
                        label="Patient"
                        labelStyle="hidden"
                        value={draft}
                        onChange={event => setDraft(event.target.value)}
                      />
                    ),
                  },
                  // Saving and cancelling both just close the row; the text is not kept.
                  onSave: () => setDraft(null),
                  onCancel: () => setDraft(null),
                  actions: null,
                }
          }
          onRowOpen={row => {
            setOpen(row.id);
            setCalls(before => [...before, row.number.toString()]);
          }}
          actions={row => <RowDialog row={row} onPress={() => setCalls(before => [...before, `action ${row.number}`])} />}
        />
      </div>
    </Specimen>
  );
}

/** A dialog that a row opens is drawn elsewhere, but its clicks and keys still come by the row. */
function RowDialog({ row, onPress }: { row: Invoice; onPress: () => void }) {
  // Each row has its own flag, so the dialog belongs to its row and goes away if the table stops
  // drawing that row. React passes events up the component tree, even from content drawn elsewhere
  // in the page, which is how they come by the row.
  const [open, setOpen] = useState(false);
  return (
    <>
      <IconButton
        icon={<Icon of="edit" />}
        label="Note"
        name={`Note on invoice ${row.number}`}
        onClick={() => {
          onPress();
          setOpen(true);
        }}
      />
      <Dialog open={open} title={`Note on invoice ${row.number}`} onClose={() => setOpen(false)}>
        <p>Some words to click on.</p>
      </Dialog>
    </>
  );
}

/** The list stands in a dialog, and the choice closes it over what lies behind. */
function Chooser() {
  const [open, setOpen] = useState(false);
  const [calls, setCalls] = useState<string[]>([]);
  return (
    <Specimen name="Chooser">
      <Button onClick={() => setOpen(true)}>Choose an invoice</Button>
      <Reported calls={calls} />
      <Dialog open={open} title="Choose an invoice" onClose={() => setOpen(false)}>
        <DataTable
          label="Invoices to choose from"
          columns={[{ key: 'patient', header: 'Patient', cell: row => row.patient }]}
          rows={invoices(3)}
          rowKey={row => row.id}
          fill={false}
          onRowOpen={row => {
            // Only a choice is reported. Closing the dialog without one goes through onClose and
            // adds nothing.
            setCalls(before => [...before, row.patient]);
            setOpen(false);
          }}
        />
      </Dialog>
    </Specimen>
  );
}

/**
 * An empty id marks a channel that has not been saved yet. The edit row and the save step both
 * rely on this to tell adding from editing.
 */
type Channel = { id: string; name: string; note: string };

function EditedList() {
  const [rows, setRows] = useState<Channel[]>([
    { id: '1', name: 'Counter', note: 'Walk-in patients' },
    { id: '2', name: 'Home visit', note: 'Collected at home' },
  ]);
  // The edit works on this copy and leaves the rows alone until it is saved, so cancelling only
  // has to drop it. Null means that nothing is being edited.
  const [draft, setDraft] = useState<Channel | null>(null);
  const [problem, setProblem] = useState('');
  const [calls, setCalls] = useState<string[]>([]);
  // Adds to the latest list and not to the one this render saw, so two calls within one event are
  // both kept.
  const log = (call: string) => setCalls(before => [...before, call]);

  // Starts both adding and editing. Clearing the problem keeps a message about an earlier draft
  // from showing on this one, and a draft still open is replaced without being saved.
  function begin(row: Channel) {
    setDraft(row);
    setProblem('');
  }
  function save() {
    if (!draft) return;
    log(`saved ${draft.name}`);
    // A new channel takes its name as its id, so an empty name would give the empty id that stands
    // for an unsaved one. The draft stays open after the refusal, so typing can go on.
    if (draft.name === '') {
      setProblem('Give the channel a name.');
      return;
    }
    // An edited channel replaces its old entry in the same position, and a new one goes to the
    // end. The id is set once: a channel added as 'Courier' and later renamed 'Post' keeps the id
    // 'Courier'.
    setRows(before =>
      draft.id ? before.map(row => (row.id === draft.id ? draft : row)) : [...before, { ...draft, id: draft.name }],
    );
    setDraft(null);
  }
  // Made anew at each render, so the fields and the save handler see the current draft. An empty
  // id turns into a null key, the same key that the note row of the invoice list uses for a row
  // not in the list.
  const edit: TableEditRow | undefined = draft
    ? {
        key: draft.id || null,
        label: draft.id ? `Edit ${draft.name}` : 'New channel',
        cells: {
          name: (
            <TextField
              label="Name"
              labelStyle="hidden"
              autoFocus
              value={draft.name}
              onChange={event => setDraft({ ...draft, name: event.target.value })}
            />
          ),
          note: (
            <ValueField
              label="Note"
              multiline
              value={draft.note}
              onChange={event => setDraft({ ...draft, note: event.target.value })}
            />
          ),
        },
        onSave: save,
        // Adds to the calls, while the Cancel button below only drops the draft. The entry thus
        // tells the table's own cancel from a press of the button.
        onCancel: () => {
          log('cancelled');
          setDraft(null);
        },
        problem,
        actions: (
          <div className="flex justify-end gap-1">
            <Button size="xs" onClick={save}>
              Save
            </Button>
            <Button size="xs" variant="text" onClick={() => setDraft(null)}>
              Cancel
            </Button>
          </div>
        ),
      }
    : undefined;
  // An Escape that bubbles up to this wrapper is logged as 'went back', so the calls show whether
  // the key was stopped further down, for instance while a row is being edited.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: stands for a screen that goes back on Esc
    <div onKeyDown={event => event.key === 'Escape' && log('went back')}>
      <Specimen name="Channels" className="grid gap-2">
        <div className="flex items-center gap-3">
          <Button size="xs" variant="soft" onClick={() => begin({ id: '', name: '', note: '' })}>
            Add
          </Button>
          <Reported calls={calls} />
        </div>
        <DataTable
          label="Channels"
          columns={[
            { key: 'name', header: 'Name', cell: row => row.name },
            { key: 'note', header: 'Note', cell: row => row.note },
          ]}
          rows={rows}
          rowKey={row => row.id}
          fill={false}
          actionsWidth="9rem"
          edit={edit}
          actions={row => (
            <Button size="xs" aria-label={`Edit ${row.name}`} onClick={() => begin(row)}>
              Edit
            </Button>
          )}
        />
      </Specimen>
    </div>
  );
}
