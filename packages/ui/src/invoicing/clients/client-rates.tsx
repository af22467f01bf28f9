/*
 * Shows a client's own rates in a table, with a search box to add one and icons to edit or remove
 * one. The state of a change lives in useRateChanges: the row being edited, the removed rate that
 * Undo can restore, and whether a request is running. Picking a search result or an Edit icon
 * starts an edit, editRow turns it into the cells of one table row, and typing and saving go back
 * to the hook. Amounts are in paise and discounts in basis points, so 1250 is 12.5%.
 */
import type { ClientsSetup } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import {
  ActionMessageArea,
  DataTable,
  IconButton,
  Notice,
  type TableColumn,
  type TableEditRow,
  UndoNotice,
} from '@orvane/ui-kit';
import { useRef } from 'react';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { EditIcon, TrashIcon } from '../../look/action-icons.tsx';
import { EditRowActions } from '../../records/edit-row-actions.tsx';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { count } from '../../words/count.ts';
import { formatPercent, formatRupees } from '../../words/money-text.ts';
import { ItemSearch } from './item-search.tsx';
import { ListPriceDifference, RateField } from './rate-field.tsx';
import {
  averageDiscountPercent,
  type ClientRate,
  formatClientPrice,
  keyOf,
  labelOf,
  listPriceOf,
  rateAmount,
  reading,
  type TypedRate,
} from './rates.ts';
import { type ItemReads, useItems } from './use-items.ts';
import { type RateEdit, useRateChanges } from './use-rate-changes.ts';

type ClientRatesProps = {
  api: ItemReads & Pick<Bridge, 'getClientsSetup' | 'saveRate' | 'removeRate'>;
  client: Pick<ClientsSetup['clients'][number], 'id' | 'name' | 'percentOffBp'>;
  /** The rates of all clients, not only of `client`. */
  rates: ClientsSetup['rates'];
  /** True if the client belongs to another lab, not to this computer's own lab. */
  away?: boolean;
  /**
   * If false, the search box, the row icons and the click on a rate are all left out.
   */
  canChange: boolean;
  /** Called after a change, so that the screen reloads. */
  onChanged: () => void;
  onFailure: (error: unknown) => void;
  onDraft: ReportDraft;
};

/**
 * This text is also the sort value and part of the accessible names of the Remove button and the
 * edited row. Changing its format changes how those are found and read out.
 */
function nameText({ item }: Pick<ClientRate, 'item'>): string {
  if (!item) return 'No longer offered';
  return item.shortCode ? `${item.shortCode} · ${item.name}` : item.name;
}

/** A table of the client's own prices. Use the client's id as its `key`, since the state belongs to one client. */
export function ClientRates({ api, client, rates, away = false, canChange, ...on }: ClientRatesProps) {
  // The hook, the table and the "already priced" check share this filtered list, so another
  // client's rate for the same test doesn't block adding one here.
  const own = rates.filter(({ clientId }) => clientId === client.id);
  const find = useItems(api, away);
  const changes = useRateChanges({ api, clientId: client.id, rates: own, canChange, ...on });
  const { busy, problem, edit, removed, canOpenRow, beginSaved } = changes;
  const search = useRef<HTMLInputElement>(null);
  // The callback does nothing while a change is running. The search box gets the focus only when
  // the change has ended.
  useLostFocus(busy, () => !busy && search.current?.focus());
  // If `changes.save` returns a falsy value, the focus stays in the row, where the user can go on
  // typing. Saving an existing rate doesn't move it here either.
  function save(edit: RateEdit) {
    // The focus returns to the search box at once, so that the user can type the next code while this rate is being saved.
    if (changes.save(edit) && edit.isNew) search.current?.focus();
  }

  // Undefined turns the clickable rates into plain text, both for users who may not change them
  // and while no other row can be opened.
  const columns = columnsOf(canChange && canOpenRow ? beginSaved : undefined);
  // Unlike the clickable rates, these icons stay visible while another row can't be opened, but
  // they are disabled.
  const rowActions = (row: ClientRate) => (
    <span className="inline-flex gap-1">
      <IconButton
        icon={<EditIcon />}
        label="Edit"
        name="Edit rate"
        collapse="always"
        disabled={!canOpenRow}
        onClick={() => beginSaved(row)}
      />
      <IconButton
        icon={<TrashIcon />}
        label="Remove"
        name={`Remove the rate for ${nameText(row)}`}
        variant="danger"
        collapse="always"
        disabled={!canOpenRow}
        onClick={() => changes.remove(row)}
      />
    </span>
  );

  return (
    <div className="flex flex-col gap-3">
      <p className="text-small text-muted">
        {own.length === 0
          ? 'A client’s own price or percent off, for particular tests and packages.'
          : `${count(own.length, 'custom rate', 'custom rates')} · average ${averageDiscountPercent(own)}% off`}
      </p>
      {canChange && (
        <ItemSearch
          find={find}
          isPriced={({ kind, itemId }) => own.some(row => row.itemKind === kind && row.itemId === itemId)}
          canAdd={canOpenRow}
          onPick={changes.beginNew}
          onDraft={on.onDraft}
          ref={search}
        />
      )}
      <ActionMessageArea>
        {problem && <Notice tone="problem">{problem}</Notice>}
        {removed && (
          <UndoNotice
            text={`Removed ${labelOf(removed)} rate`}
            busy={busy}
            onUndo={() => changes.undo(removed)}
            onDismiss={changes.dismissUndo}
          />
        )}
      </ActionMessageArea>
      <DataTable
        label="Rates"
        columns={columns}
        rows={own}
        rowKey={keyOf}
        empty={`No custom rates yet. ${
          client.percentOffBp
            ? `When this client pays, every test and package is ${formatPercent(client.percentOffBp)} off.`
            : 'This client pays list price for every test.'
        }`}
        fill={false}
        {...(canChange && { actions: rowActions })}
        {...(edit && {
          edit: editRow({
            edit,
            busy,
            canChange,
            // Both callbacks pass the `edit` of this render, so typing and saving concern the row
            // that is on screen.
            onChange: typed => changes.type(edit, typed),
            onSave: () => save(edit),
            onCancel: changes.cancel,
          }),
        })}
      />
    </div>
  );
}

/**
 * The keys `item`, `list` and `rate` return as the cell names in editRow. Rename them in both
 * places, or the edited row loses its cells.
 */
function columnsOf(onEdit: ((row: ClientRate) => void) | undefined): TableColumn<ClientRate>[] {
  return [
    {
      key: 'item',
      header: 'Test or package',
      wrap: true,
      cell: row => <ItemName row={row} />,
      text: nameText,
      sortValue: nameText,
    },
    {
      key: 'list',
      header: 'List price',
      align: 'end',
      width: '7rem',
      cell: row => <ListPrice row={row} />,
      sortValue: listPriceOf,
    },
    {
      key: 'rate',
      header: 'Client’s rate',
      align: 'end',
      width: '15rem',
      noTitle: true,
      cell: row => <RateCell row={row} onEdit={onEdit} />,
      // Sorts by the resulting amount, so that prices and percentages can be compared. For a list
      // price of ₹400, 12.5% off is ₹350 and comes below a fixed price of ₹360.
      sortValue: row => rateAmount(row.rate, listPriceOf(row)),
    },
  ];
}

/**
 * Only null gives a dash. A list price of 0 is a real price and is shown as an amount.
 */
const ListPrice = ({ row }: { row: Pick<ClientRate, 'item'> }) => {
  const paise = listPriceOf(row);
  return paise === null ? '—' : formatRupees(paise);
};

function ItemName({ row }: { row: Pick<ClientRate, 'item'> }) {
  if (!row.item) return <span className="text-muted">{nameText(row)}</span>;
  return (
    <>
      {row.item.shortCode && <span className="font-mono text-small text-muted">{row.item.shortCode} </span>}
      <strong>{row.item.name}</strong>
    </>
  );
}

/**
 * The button on the amount is a shortcut for the mouse. It is kept out of the Tab order, because
 * the Edit icon in the same row does the same.
 */
function RateCell({ row, onEdit }: { row: ClientRate; onEdit: ((row: ClientRate) => void) | undefined }) {
  const listPricePaise = listPriceOf(row);
  const amountPaise = rateAmount(row.rate, listPricePaise);
  const amount = formatClientPrice(row);
  return (
    <span className="flex flex-col items-end tabular-nums">
      {onEdit ? (
        <button type="button" tabIndex={-1} title="Click to edit" onClick={() => onEdit(row)} className="hover:underline">
          {amount}
        </button>
      ) : (
        amount
      )}
      <ListPriceDifference listPricePaise={listPricePaise} amountPaise={amountPaise} />
    </span>
  );
}

type EditRowOptions = {
  edit: RateEdit;
  busy: boolean;
  canChange: boolean;
  onChange: (typed: TypedRate) => void;
  onSave: () => void;
  onCancel: () => void;
};

/**
 * The key is null for a new rate, which has no row in the table yet. A saved rate has the same key
 * as its row, so that the fields can take that row's place.
 */
function editRow({ edit, busy, canChange, onChange, onSave, onCancel }: EditRowOptions): TableEditRow {
  // The cell, the field and the check for Save use this one list price. Save is possible only if
  // `reading` finds a rate in the typed text, and the field is read-only while a request runs, so
  // the text can't drift from what was sent.
  const listPricePaise = listPriceOf(edit);
  return {
    key: edit.isNew ? null : keyOf(edit),
    label: `${edit.isNew ? 'New rate' : 'Editing the rate'} for ${nameText(edit)}`,
    cells: {
      item: <ItemName row={edit} />,
      list: <ListPrice row={edit} />,
      rate: <RateField value={edit} listPricePaise={listPricePaise} readOnly={busy} onChange={onChange} />,
    },
    onSave,
    onCancel,
    actions: (
      <EditRowActions
        key={keyOf(edit)}
        busy={busy}
        saveName="Save rate"
        canSave={canChange && 'rate' in reading(edit, listPricePaise)}
        onSave={onSave}
        onCancel={onCancel}
      />
    ),
  };
}
