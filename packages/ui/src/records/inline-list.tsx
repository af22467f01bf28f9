import { Button, DataTable, IconButton, type TableColumn } from '@orvane/ui-kit';
import type { ComponentProps, ReactNode } from 'react';
import { InPageActions } from '../frame/page-slots.tsx';
import { EditIcon } from '../look/action-icons.tsx';
import { heldNow } from './held-now.ts';
import { type InlineEditOptions, useInlineEdit } from './use-inline-edit.tsx';

/** A setup list's way to a new row, never the main step of its screen. */
export function AddButton({ children, ...rest }: Omit<ComponentProps<typeof Button>, 'size' | 'variant' | 'className'>) {
  return (
    // At the end of the line above the list, where the screen has no place for it.
    <Button {...rest} size="xs" variant="soft" className="self-end justify-self-end">
      <span aria-hidden="true">+</span>
      {children}
    </Button>
  );
}

type InlineListProps<Row, Values extends object> = InlineEditOptions & {
  /** The table's name. */
  label: string;
  rows: readonly Row[];
  /** As the server has them now. */
  readRows: () => Promise<readonly Row[]>;
  rowKey: (row: Row) => string;
  columns: readonly TableColumn<Row>[];
  /** Without it nothing can be added. */
  addLabel?: string;
  /** Names the row of a new record. */
  newLabel: string;
  empty: ReactNode;
  /** Which rows can be edited; all, unless it is given. */
  editable?: (row: Row) => boolean;
  /** What a new row starts with. */
  blank: Values;
  fromRow: (row: Row) => Values;
  /** The fields of the open row by column; `row` is null for a new one. */
  fields: (draft: Values, set: (patch: Partial<Values>) => void, row: Row | null) => Partial<Record<string, ReactNode>>;
  /** The words that stop a save. */
  check: (draft: Values, row: Row | null) => string | null;
  /** Without a row it makes a new one, under the id `newId`. */
  save: (draft: Values, row: Row | null, newId: string) => Promise<unknown>;
  /** The screen reads again. */
  onSaved: () => void;
};

/** A setup list that is edited where it stands. */
export function InlineList<Row extends { name: string }, Values extends object>(props: InlineListProps<Row, Values>) {
  const { label, rows, rowKey, columns, addLabel, empty, editable = () => true } = props;
  const { canChange, onDraft, onFailure, problems } = props;
  const edit = useInlineEdit<Values>({ canChange, onDraft, onFailure, ...(problems && { problems }) });
  const { open, busy } = edit;
  const openRow = rows.find(row => rowKey(row) === open?.key) ?? null;
  // Removed on another computer: its typing has nowhere to go.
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
            const now = heldNow(await props.readRows(), row => rowKey(row) === open.key);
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
