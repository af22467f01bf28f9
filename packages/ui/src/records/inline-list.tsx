import { Button, DataTable, IconButton, type TableColumn } from '@orvane/ui-kit';
import type { ComponentProps, ReactNode } from 'react';
import { EditIcon } from '../look/action-icons.tsx';
import { InPageActions } from '../look/page-slots.tsx';
import { requireRowInFreshList } from './require-row-in-fresh-list.ts';
import { type InlineEditOptions, useInlineEdit } from './use-inline-edit.tsx';

export function AddButton({ children, ...rest }: Omit<ComponentProps<typeof Button>, 'size' | 'variant' | 'className'>) {
  return (
    <Button {...rest} size="xs" variant="soft" className="self-end justify-self-end">
      <span aria-hidden="true">+</span>
      {children}
    </Button>
  );
}

type InlineListProps<Row, Values extends object> = InlineEditOptions & {
  /** The accessible name of the table. */
  label: string;
  rows: readonly Row[];
  /** Loads the rows from the server, so that a save uses their newest values. */
  readRows: () => Promise<readonly Row[]>;
  rowKey: (row: Row) => string;
  columns: readonly TableColumn<Row>[];
  /** The text of the Add button. Without it, no rows can be added. */
  addLabel?: string;
  /** The accessible name of the row for a new record. */
  newLabel: string;
  empty: ReactNode;
  /** Returns whether the row can be edited. If this function is left out, all rows can be edited. */
  editable?: (row: Row) => boolean;
  /** The field values of a new row. */
  blank: Values;
  fromRow: (row: Row) => Values;
  /** Returns the input fields of the row being edited, by column. `row` is null for a new row. */
  fields: (draft: Values, set: (patch: Partial<Values>) => void, row: Row | null) => Partial<Record<string, ReactNode>>;
  /** Returns an error message if the values can't be saved, otherwise null. */
  check: (draft: Values, row: Row | null) => string | null;
  /** Saves the values. If `row` is null, it creates a record with the id `newId`. */
  save: (draft: Values, row: Row | null, newId: string) => Promise<unknown>;
  /** Called after a save, so that the page reloads its data. */
  onSaved: () => void;
};

/** A table in the lab's setup whose rows are edited in place. */
export function InlineList<Row extends { name: string }, Values extends object>(props: InlineListProps<Row, Values>) {
  const { label, rows, rowKey, columns, addLabel, empty, editable = () => true } = props;
  const { canChange, onDraft, onFailure, problems } = props;
  const edit = useInlineEdit<Values>({ canChange, onDraft, onFailure, ...(problems && { problems }) });
  const { open, busy } = edit;
  const openRow = rows.find(row => rowKey(row) === open?.key) ?? null;
  // If another computer has removed the record, editing it ends.
  if (open && open.key !== null && !openRow) edit.cancel();
  const isOff = !canChange || busy;

  const rowEdit =
    open &&
    edit.rowEdit({
      label: openRow ? `Editing ${openRow.name}` : props.newLabel,
      cells: props.fields(open.draft, edit.set, openRow),
      onSave: () =>
        edit.save(
          draft => props.check(draft, openRow),
          async draft => {
            if (!openRow) return props.save(draft, null, open.newId);
            const now = requireRowInFreshList(await props.readRows(), row => rowKey(row) === open.key);
            return props.save({ ...props.fromRow(now), ...edit.changes }, now, open.newId);
          },
          props.onSaved,
        ),
    });

  const editButton = (row: Row) =>
    editable(row) && (
      <IconButton
        icon={<EditIcon />}
        label="Edit"
        name={`Edit ${row.name}`}
        collapse="always"
        disabled={isOff}
        onClick={() => edit.begin(rowKey(row), props.fromRow(row))}
      />
    );

  return (
    <>
      {addLabel && (
        <InPageActions>
          <AddButton disabled={isOff} onClick={() => edit.begin(null, props.blank)}>
            {addLabel}
          </AddButton>
        </InPageActions>
      )}
      <DataTable
        label={label}
        columns={columns}
        rows={rows}
        rowKey={rowKey}
        empty={empty}
        actions={editButton}
        {...(rowEdit && { edit: rowEdit })}
        fill={false}
      />
    </>
  );
}
