/*
 * Shows row menus, choice menus and user menus in the places where they are awkward: beside a
 * dialog, in a scrolling list and in a narrow rail. Menus owns a log and one item list that its
 * row menus share, so an action taken from any row lands in the same log. RunsOn and Theme keep
 * their own state, apart from that log.
 */
import { useState } from 'react';
import { ChoiceGroup, ChoiceMenu, Dialog, RowMenu, UserMenu } from '../../src/index.ts';
import { Reported, Specimen } from '../specimen.tsx';

export function Menus() {
  const [calls, setCalls] = useState<string[]>([]);
  const [asking, setAsking] = useState(false);
  // The updater form matters because one key press or click may log more than once before React
  // renders.
  const log = (call: string) => setCalls(before => [...before, call]);
  // The first and last items are disabled, so moving through the menu by keyboard meets a disabled
  // item at both ends. 'Ask first' opens a dialog in place of logging.
  const items = [
    { label: 'Edit', disabled: true, onSelect: () => log('edit') },
    { label: 'Print labels', onSelect: () => log('print') },
    { label: 'Ask first', onSelect: () => setAsking(true) },
    { label: 'Remove', danger: true, disabled: true, onSelect: () => log('remove') },
  ];
  // The section around the row menus logs 'went back' for an Escape that nobody has claimed with
  // preventDefault. It stands for a screen that leaves on Esc, so an entry after closing a menu
  // would mean the key had travelled on. React passes key events up the component tree, so the
  // dialog's keys can come by here as well.
  return (
    <>
      <section aria-label="Row menus" onKeyDown={event => event.key === 'Escape' && !event.defaultPrevented && log('went back')}>
        <Specimen name="Row menu states" className="flex flex-wrap items-center gap-3">
          <RowMenu label="More for Asha Nair" items={items} />
          <RowMenu label="Invoice actions" text="Invoice" items={items} />
          <RowMenu label="Turned off" items={items} disabled />
          <button type="button" onClick={() => log('elsewhere')} className="text-small text-accent underline">
            Elsewhere
          </button>
          <Reported calls={calls} />
          <Dialog open={asking} title="Are you sure?" onClose={() => setAsking(false)}>
            <p>The menu has closed; closing this gives the focus back to its button.</p>
          </Dialog>
        </Specimen>
      </section>
      <Specimen name="Choices that act at once" className="flex flex-wrap items-end gap-3">
        <RunsOn />
      </Specimen>
      <Specimen name="Menus in a scrolling list" className="h-60 w-80 overflow-y-auto rounded-sheet border bg-paper">
        {Array.from({ length: 12 }, (_, index) => `Row ${index + 1}`).map(row => (
          <div key={row} className="flex items-center justify-between border-b px-3 py-1">
            {row}
            <RowMenu label={`More for ${row}`} items={items} />
          </div>
        ))}
      </Specimen>
      <Specimen name="User menus" className="flex items-end gap-8">
        <div className="flex h-56 w-19 flex-col justify-end bg-rail p-5">
          <UserMenu
            compact
            name="Asha Nair"
            detail="(offline login)"
            items={[{ label: 'Log out', onSelect: () => log('log out') }]}
          >
            <Theme />
          </UserMenu>
        </div>
        <UserMenu
          name="Joseph Thomas"
          detail="Front desk"
          items={[
            { label: 'Change PIN', onSelect: () => log('change PIN') },
            { label: 'Log out', onSelect: () => log('log out') },
          ]}
        >
          <Theme />
        </UserMenu>
      </Specimen>
    </>
  );
}

/**
 * The value is the label in lower case: 'City Reference' becomes 'city reference'. The fallback in
 * RunsOn has to follow the same spelling.
 */
const ANALYSERS = ['Cell counter', 'City Reference', 'Main analyser'].map(label => ({ value: label.toLowerCase(), label }));

function RunsOn() {
  const [calls, setCalls] = useState<string[]>([]);
  // The current choice is not stored separately: it is the last entry of the log, or 'cell
  // counter' while the log is empty. Log and menus therefore cannot disagree, and both menus show
  // the same choice.
  const field = {
    value: calls.at(-1) ?? 'cell counter',
    options: ANALYSERS,
    onChange: (value: string) => setCalls([...calls, value]),
  };
  return (
    <>
      <ChoiceMenu label="Runs on" labelStyle="inline" {...field} />
      <ChoiceMenu label="Analyser" {...field} />
      <Reported calls={calls} />
    </>
  );
}

function Theme() {
  // Each user menu renders a Theme of its own, so a choice in one does not show in the other, and
  // the page's real theme is not touched.
  const [theme, setTheme] = useState('system');
  const options = ['system', 'light', 'dark'].map(value => ({ value, label: value }));
  return <ChoiceGroup legend="Theme" size="sm" value={theme} options={options} onChange={setTheme} />;
}
