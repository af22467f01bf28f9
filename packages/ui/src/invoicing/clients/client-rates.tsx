import type { ClientsSetup } from '@orvane/contracts';
import {
  Answer,
  DataTable,
  IconButton,
  Notice,
  type TableColumn,
  type TableEditRow,
  UNSEEN_MS,
  UndoNotice,
  useSeen,
} from '@orvane/ui-kit';
import { useEffect, useReducer, useRef, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { EditIcon, TrashIcon } from '../../look/action-icons.tsx';
import { EditRowActions } from '../../records/edit-row-actions.tsx';
import { sameContent } from '../../records/same-content.ts';
import { useChange } from '../../records/use-change.ts';
import { count } from '../../words/count.ts';
import { formatPercent, formatRupees } from '../../words/money-text.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { ItemSearch } from './item-search.tsx';
import { Difference, RateField } from './rate-field.tsx';
import {
  averageOff,
  type ClientRate,
  type ItemKey,
  keyOf,
  type Rate,
  rateAmount,
  reading,
  type TypedRate,
  typedOf,
} from './rates.ts';
import { type Item, type ItemReads, useItems } from './use-items.ts';

const PROBLEMS: RefusalWords = {
  NOT_FOUND: 'That is no longer there. Someone may have changed it. Refresh to see the latest.',
  FORBIDDEN: 'You don’t have permission to change this setup.',
};

const UNDO_MS = 8000;

type ClientRatesProps = {
  api: ItemReads & Pick<Bridge, 'getClientsSetup' | 'saveRate' | 'removeRate'>;
  client: Pick<ClientsSetup['clients'][number], 'id' | 'name' | 'percentOffBp'>;
  /** Every client's. */
  rates: ClientsSetup['rates'];
  /** The client is another lab's than this computer's. */
  away?: boolean;
  canChange: boolean;
  /** The screen reads again. */
  onChanged: () => void;
  onFailure: (error: unknown) => void;
};

/** The one row being typed: a saved rate's, or that of an item picked for a new one. */
type Edit = ItemKey &
  TypedRate & {
    item: ClientRate['item'];
    isNew: boolean;
    /** The rate whose place it takes. */
    over: Rate | null;
  };

/** A row confirmed, with what its typing comes to. */
type Save = Edit & { rate: Rate };

/** By the rate that stands there now, or by a removal. */
type Overtaken = { by: Rate | null };

const listPriceOf = ({ item }: Pick<ClientRate, 'item'>) => item?.listPricePaise ?? null;

const labelOf = ({ item, itemKind }: Pick<ClientRate, 'item' | 'itemKind'>): string => item?.shortCode || item?.name || itemKind;

function nameText({ item }: Pick<ClientRate, 'item'>): string {
  if (!item) return 'No longer offered';
  return item.shortCode ? `${item.shortCode} · ${item.name}` : item.name;
}

/** One client's own prices. It serves one client: give it the client's id as its key. */
export function ClientRates({ api, client, rates, away = false, canChange, onChanged, onFailure }: ClientRatesProps) {
  const own = rates.filter(({ clientId }) => clientId === client.id);
  const find = useItems(api, away);
  const [edit, setEdit] = useState<Edit | null>(null);
  const [removed, offerUndo] = useState<ClientRate | null>(null);
  const { run, busy, problem, setProblem } = useChange(onFailure, PROBLEMS);
  /** Raised when a step was held back, since someone else had changed the rate. */
  const [heldBack, holdBack] = useReducer((times: number) => times + 1, 0);
  const seenFor = useSeen(heldBack);
  const part = useRef<HTMLDivElement>(null);
  useLostFocus(busy, () => !busy && part.current?.querySelector('input')?.focus());

  useEffect(() => {
    if (!removed) return;
    const timer = setTimeout(() => offerUndo(null), UNDO_MS);
    return () => clearTimeout(timer);
  }, [removed]);
  if (!canChange && (edit || removed)) {
    setEdit(null);
    offerUndo(null);
  }
  // Removed on another computer: what was typed for it has nowhere to stand.
  if (edit && !edit.isNew && !own.some(row => keyOf(row) === keyOf(edit))) setEdit(null);

  function begin(next: Edit) {
    offerUndo(null);
    setProblem(null);
    setEdit(next);
  }
  const beginSaved = (row: ClientRate) => begin({ ...row, ...typedOf(row.rate), isNew: false, over: row.rate });
  const beginNew = ({ kind, itemId, shortCode, name, pricePaise }: Item) =>
    begin({
      itemKind: kind,
      itemId,
      item: { shortCode, name, listPricePaise: pricePaise },
      unit: '₹',
      typed: '',
      isNew: true,
      over: null,
    });

  /** Puts a rate, or none, in the place of another. Gives what someone else has put there meanwhile: then nothing was sent. */
  async function replace({ itemKind, itemId }: ItemKey, before: Rate | null, next: Rate | null): Promise<Overtaken | null> {
    const isIt = (row: ClientRate) => row.clientId === client.id && keyOf(row) === keyOf({ itemKind, itemId });
    const now = (await api.getClientsSetup()).rates.find(isIt)?.rate ?? null;
    // An earlier try whose answer was lost may have put it there already.
    if (!sameContent(now, before) && !sameContent(now, next)) {
      holdBack();
      return { by: now };
    }
    const item = { clientId: client.id, itemKind, itemId };
    await (next ? api.saveRate({ ...item, rate: next }) : api.removeRate(item));
    return null;
  }

  /** Confirmed while another change ran: they go out after it, or none of them where it was refused, so that its words stay. */
  const [waiting, setWaiting] = useState<readonly Save[]>([]);
  const [sending, setSending] = useState<Edit | null>(null);
  const isSent = (edit: Edit) => [sending, ...waiting].some(one => one && keyOf(one) === keyOf(edit));
  const latest = useRef({ edit, waiting });
  latest.current = { edit, waiting };
  useEffect(() => {
    const [next, ...rest] = waiting;
    if (busy || !next) return;
    setWaiting(rest);
    send(next);
  });

  function save(edit: Edit) {
    const read = reading(edit, listPriceOf(edit));
    if ('problem' in read || isSent(edit) || seenFor() < UNSEEN_MS) return;
    const next = { ...edit, rate: read.rate };
    if (busy) setWaiting([...waiting, next]);
    else send(next);
  }
  async function send(edit: Save) {
    setSending(edit);
    let lost: readonly Save[] = [];
    await run(undefined, async () => {
      let isStored = false;
      try {
        const overtaken = await replace(edit, edit.over, edit.rate);
        // Another row may have been opened meanwhile.
        const settle = (next: Edit | null) => setEdit(now => (now && keyOf(now) === keyOf(edit) ? next : now));
        if (overtaken) {
          const { by } = overtaken;
          const done = by ? `set this rate to ${rateText({ ...edit, rate: by })}` : 'removed this rate';
          settle({ ...edit, over: by, isNew: edit.isNew || by === null });
          setProblem(`Someone else has ${done} meanwhile, so yours is not saved yet. Saving again puts yours in its place.`);
        } else settle(null);
        isStored = !overtaken;
        onChanged();
      } finally {
        setSending(null);
        if (!isStored) {
          const { edit: open, waiting } = latest.current;
          lost = [edit, ...waiting].filter(one => !open || keyOf(one) !== keyOf(open));
          setWaiting([]);
        }
      }
    });
    // Their rows are closed, and nothing else would tell.
    if (lost.length > 0) setProblem(words => words && `${words} Not saved: ${lost.map(labelOf).join(', ')}.`);
  }
  // None waits for the reading that follows: an Undo pressed during it must still be sent.
  function remove(row: ClientRate) {
    if (seenFor() < UNSEEN_MS) return;
    run(undefined, async () => {
      offerUndo(null);
      const overtaken = await replace(row, row.rate, null);
      if (overtaken)
        setProblem('Someone else has changed this rate meanwhile, so it was not removed. It shows here as it is now.');
      else offerUndo(row);
      onChanged();
    });
  }
  const undo = (row: ClientRate) =>
    run(undefined, async () => {
      offerUndo(null);
      const overtaken = await replace(row, null, row.rate);
      if (overtaken)
        setProblem(`Someone else has set another ${labelOf(row)} rate meanwhile, so the removed one was not put back.`);
      onChanged();
    });

  const columns = columnsOf(canChange ? beginSaved : undefined);
  const rowActions = (row: ClientRate) => (
    <span className="inline-flex gap-1">
      <IconButton icon={<EditIcon />} label="Edit" name="Edit rate" collapse="always" onClick={() => beginSaved(row)} />
      <IconButton
        icon={<TrashIcon />}
        label="Remove"
        name={`Remove the rate for ${nameText(row)}`}
        variant="danger"
        collapse="always"
        disabled={busy}
        onClick={() => remove(row)}
      />
    </span>
  );

  return (
    <div ref={part} className="flex flex-col gap-3">
      <p className="text-small text-muted">
        {own.length === 0
          ? 'A client’s own price or percent off, for particular tests and packages.'
          : `${count(own.length, 'custom rate', 'custom rates')} · average ${averageOff(own)}% off`}
      </p>
      {canChange && (
        <ItemSearch
          find={find}
          isPriced={({ kind, itemId }) => own.some(row => row.itemKind === kind && row.itemId === itemId)}
          onPick={beginNew}
        />
      )}
      <Answer>
        {problem && <Notice tone="problem">{problem}</Notice>}
        {removed && (
          <UndoNotice
            text={`Removed ${labelOf(removed)} rate`}
            busy={busy}
            onUndo={() => undo(removed)}
            onDismiss={() => offerUndo(null)}
          />
        )}
      </Answer>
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
            onChange: typed => !isSent(edit) && setEdit({ ...edit, ...typed }),
            onSave: () => save(edit),
            onCancel() {
              setProblem(null);
              setEdit(null);
              setWaiting(waiting.filter(one => keyOf(one) !== keyOf(edit)));
            },
          }),
        })}
      />
    </div>
  );
}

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
      sortValue: row => rateAmount(row.rate, listPriceOf(row)),
    },
  ];
}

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

/** What the rate comes to; a share off an unknown list price as that share. */
function rateText({ item, rate }: Pick<ClientRate, 'item' | 'rate'>): string {
  const amountPaise = rateAmount(rate, listPriceOf({ item }));
  if (amountPaise !== null) return formatRupees(amountPaise);
  return rate.kind === 'percent-off' ? `${formatPercent(rate.basisPoints)} off` : '';
}

function RateCell({ row, onEdit }: { row: ClientRate; onEdit: ((row: ClientRate) => void) | undefined }) {
  const listPricePaise = listPriceOf(row);
  const amountPaise = rateAmount(row.rate, listPricePaise);
  const amount = rateText(row);
  return (
    <span className="flex flex-col items-end tabular-nums">
      {onEdit ? (
        <button type="button" tabIndex={-1} title="Click to edit" onClick={() => onEdit(row)} className="hover:underline">
          {amount}
        </button>
      ) : (
        amount
      )}
      <Difference listPricePaise={listPricePaise} amountPaise={amountPaise} />
    </span>
  );
}

type EditRowOptions = {
  edit: Edit;
  busy: boolean;
  onChange: (typed: TypedRate) => void;
  onSave: () => void;
  onCancel: () => void;
};

function editRow({ edit, busy, onChange, onSave, onCancel }: EditRowOptions): TableEditRow {
  const listPricePaise = listPriceOf(edit);
  return {
    key: edit.isNew ? null : keyOf(edit),
    label: `${edit.isNew ? 'New rate' : 'Editing the rate'} for ${nameText(edit)}`,
    cells: {
      item: <ItemName row={edit} />,
      list: <ListPrice row={edit} />,
      rate: <RateField value={edit} listPricePaise={listPricePaise} onChange={onChange} />,
    },
    onSave,
    onCancel,
    actions: (
      <EditRowActions
        key={keyOf(edit)}
        busy={busy}
        saveName="Save rate"
        canSave={'rate' in reading(edit, listPricePaise)}
        onSave={onSave}
        onCancel={onCancel}
      />
    ),
  };
}
