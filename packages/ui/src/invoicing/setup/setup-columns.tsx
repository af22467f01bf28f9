// Columns and fields shared by the lists of the invoicing setup.
import { Pill, type TableColumn } from '@orvane/ui-kit';
import { CellChoice, CellText } from '../../records/cells.tsx';
import { NAME_MAX, VISIBILITY } from './name-and-visibility.tsx';

/** The properties that a screen passes to each of its lists. */
export type PanelSettings = {
  canChange: boolean;
  /** Called after a change, so that the screen reloads the setup. */
  onSaved: () => Promise<unknown>;
  onFailure: (error: unknown) => void;
  onDraft: (hasDraft: boolean) => void;
};

export type ListSettings<Row> = PanelSettings & {
  rows: readonly Row[];
  /** Loads the current rows from the server. */
  readRows: () => Promise<readonly Row[]>;
};

type Named = { name: string; hidden: boolean };
type Coded = Named & { code: string };

export const nameColumn = (header: string): TableColumn<Named> => ({
  key: 'name',
  header,
  cell: ({ name }) => <strong>{name}</strong>,
  text: ({ name }) => name,
  sortValue: ({ name }) => name,
});

export const codeColumn: TableColumn<Coded> = {
  key: 'code',
  header: 'Code',
  width: '5.5rem',
  cell: ({ code }) => code,
  sortValue: ({ code }) => code,
};

const isOffered = ({ hidden }: Named) => (hidden ? 'Hidden' : 'Yes');

export const visibilityColumn: TableColumn<Named> = {
  key: 'offered',
  header: 'Offered',
  width: '6.75rem',
  hint: 'Hidden: not offered on new invoices. Old invoices keep it.',
  // Only the word "Hidden" is shown as a badge, so that hidden records stand out.
  cell: row => (row.hidden ? <Pill>{isOffered(row)}</Pill> : isOffered(row)),
  text: isOffered,
  sortValue: isOffered,
};

export const nameField = (name: string, set: (patch: { name: string }) => void, maxLength = NAME_MAX) => (
  <CellText label="Name" value={name} maxLength={maxLength} onChange={event => set({ name: event.target.value })} />
);

export const codeField = (code: string, set: (patch: { code: string }) => void) => (
  <CellText
    label="Code"
    value={code}
    maxLength={50}
    placeholder="UPI"
    className="uppercase"
    onChange={event => set({ code: event.target.value })}
  />
);

export const visibilityField = (hidden: boolean, set: (patch: { hidden: boolean }) => void) => (
  <CellChoice
    label="Offered"
    value={hidden ? 'hidden' : 'shown'}
    options={VISIBILITY}
    onChange={value => set({ hidden: value === 'hidden' })}
  />
);

export const needName = ({ name }: { name: string }): string | null => (name.trim() === '' ? 'Enter a name.' : null);
