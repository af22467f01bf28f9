/*
 * Shows the larger frames of a screen: a page with its header, a detail pane with a save bar, a
 * crumb leading up, and the bar of keys. Several library parts place content in an element that
 * belongs to the surrounding shell, so Bar and Keys imitate such a shell. They keep the target
 * elements in state and pass them down through PageChrome and KeyBarSlot. The first render has no
 * elements yet; attaching the refs sets the state, and a second render hands them on.
 */
import { type ReactNode, useState } from 'react';
import {
  Button,
  DetailCrumb,
  DetailPane,
  Dialog,
  KeyBar,
  KeyBarSlot,
  Page,
  PageChrome,
  SaveBar,
  SearchField,
  TextField,
} from '../../src/index.ts';
import { Reported, Specimen } from '../specimen.tsx';

/**
 * The fixed height matters: the twenty lines of Lines need more room than this, so the page has
 * something to scroll.
 */
const FRAME = 'h-72 rounded-sheet border bg-sheet p-3';

export function Frames() {
  // The same header props go to both pages, so any difference between the two specimens comes from
  // the surrounding bar and the back options, not from the content.
  const page = {
    title: 'Day book',
    subtitle: '84 entries',
    toolbar: <SearchField label="Search the day book" placeholder="Name or number" className="w-48" />,
    actions: <Button size="sm">Export</Button>,
  };
  return (
    <>
      <Specimen name="Page" className={FRAME}>
        <Page {...page} back={{ label: 'Back to the reports', onBack: () => {}, escape: true }}>
          <Lines />
        </Page>
      </Specimen>
      <Specimen name="Page in the shell’s bar" className={FRAME}>
        <Bar>
          <Page {...page} back={{ label: 'Back to the reports', onBack: () => {} }}>
            <Lines />
          </Page>
        </Bar>
      </Specimen>
      <Specimen name="Detail pane" className="h-96 rounded-sheet border bg-sheet p-3">
        <Editor />
      </Specimen>
      <Crumb />
      <Keys />
    </>
  );
}

/**
 * Twenty paragraphs, numbered from 1. The text doubles as the React key, which works because each
 * number occurs once.
 */
function Lines() {
  return Array.from({ length: 20 }, (_, index) => `Line ${index + 1}`).map(line => <p key={line}>{line}</p>);
}

/**
 * Stands in for an application shell: it offers one slot for the header and one for the back
 * control, and its own title beside them. The titleShown flag is false because the bar already
 * names the place.
 */
function Bar({ children }: { children: ReactNode }) {
  // State rather than a ref object, because React must render again once the element exists; a ref
  // would change silently and the children would go on seeing null.
  const [headerSlot, setHeaderSlot] = useState<HTMLElement | null>(null);
  const [backSlot, setBackSlot] = useState<HTMLElement | null>(null);
  // The page inside decides this through setBackShown. While it is false the back slot is hidden
  // but stays mounted, so its element remains available.
  const [backShown, setBackShown] = useState(false);
  return (
    <div className="flex h-full flex-col gap-2">
      <section aria-label="Bar" className="flex items-center gap-3 border-b pb-2">
        <div ref={setBackSlot} hidden={!backShown} />
        <span className="font-bold">Finance</span>
        <div ref={setHeaderSlot} className="flex flex-1 items-center gap-2" />
      </section>
      <div className="min-h-0 flex-1">
        <PageChrome value={{ titleShown: false, headerSlot, backSlot, setBackShown, toolbarInSlot: false }}>
          {children}
        </PageChrome>
      </div>
    </div>
  );
}

function Editor() {
  // The last saved name, which also titles the pane. The title therefore changes on saving and not
  // while typing.
  const [saved, setSaved] = useState('Lakeside Hospital');
  // The draft. It counts as dirty while it differs from saved, so typing a letter and deleting it
  // again makes the form clean. Discarding copies saved back into it.
  const [name, setName] = useState(saved);
  return (
    <DetailPane title={saved} facts="Client since 2021 · rate list B" actions={<Button size="sm">Statement</Button>}>
      <form
        className="flex flex-1 flex-col gap-3"
        onSubmit={event => {
          // Keeps the browser from reloading the page on submit.
          event.preventDefault();
          // Makes both states equal, which clears the dirty mark with no flag to reset.
          setSaved(name);
        }}
      >
        <TextField label="Client name" value={name} onChange={event => setName(event.target.value)} className="w-80" />
        <SaveBar
          busy={false}
          dirty={name !== saved}
          isNew={false}
          onDiscard={() => setName(saved)}
          problem={name === '' ? 'Give the client a name.' : null}
        />
      </form>
    </DetailPane>
  );
}

function Crumb() {
  const [calls, setCalls] = useState<string[]>([]);
  // Opens a dialog over a crumb that has escape set. An 'up' entry in the log after pressing Esc
  // in the dialog would show that the key had reached the crumb too.
  const [asking, setAsking] = useState(false);
  return (
    <Specimen name="Detail crumb" className="grid gap-2">
      <DetailCrumb up={{ label: '104, Asha Nair', onUp: () => setCalls([...calls, 'up']) }} here="Enter results" escape />
      <Button size="sm" onClick={() => setAsking(true)} className="justify-self-start">
        Ask
      </Button>
      <Dialog open={asking} title="A question" onClose={() => setAsking(false)}>
        <p>Esc here only closes this.</p>
      </Dialog>
      <Reported calls={calls} />
    </Specimen>
  );
}

function Keys() {
  // The strip is rendered after the bars that use it, so the slot is null at first and filled once
  // the ref has run.
  const [slot, setSlot] = useState<HTMLElement | null>(null);
  // Both screens stay mounted and the other one is merely hidden, so two key bars exist at once,
  // with F9 for Invoices and R for Worklist. This shows which of them the strip takes up.
  const [screen, setScreen] = useState('Invoices');
  return (
    <>
      <Specimen name="Keys on their own" className="grid">
        <KeyBar
          keys={[
            { key: '↑ ↓', text: 'Move' },
            { key: 'Enter', text: 'Open' },
            { key: 'Ctrl+N', text: 'New invoice' },
          ]}
        />
        <KeyBar keys={[]} label="No keys" />
      </Specimen>
      <Specimen name="Keys in the shell’s strip" className="grid gap-2">
        <div className="flex gap-2">
          {['Invoices', 'Worklist'].map(name => (
            <Button key={name} size="sm" onClick={() => setScreen(name)}>
              Show {name}
            </Button>
          ))}
        </div>
        <KeyBarSlot value={slot}>
          <div className="h-24 overflow-y-auto rounded-sheet border bg-paper p-2">
            {['Invoices', 'Worklist'].map(name => (
              <div key={name} hidden={screen !== name}>
                <div className="h-400">The keys of {name} stand far below.</div>
                <KeyBar label={`${name} keys`} keys={[{ key: name === 'Invoices' ? 'F9' : 'R', text: `Work on ${name}` }]} />
              </div>
            ))}
          </div>
        </KeyBarSlot>
        <section aria-label="Key strip" ref={setSlot} className="min-h-8.5 bg-rail px-3 py-2" />
      </Specimen>
    </>
  );
}
