// Changes of one client's rates, one at a time. None of them overwrites a rate that someone else has changed in the meantime.
import type { Bridge } from '@orvane/requests';
import { UNSEEN_MS, useIgnorePressesWhile, useMsSinceUnexpectedChange } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import { equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';
import { useChange } from '../../records/use-change.ts';
import { runOneAfterAnother } from '../../saving/run-one-after-another.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import {
  type ClientRate,
  formatClientPrice,
  type ItemKey,
  keyOf,
  labelOf,
  listPriceOf,
  type Rate,
  reading,
  type TypedRate,
  typedOf,
} from './rates.ts';
import type { Item } from './use-items.ts';

const PROBLEMS: RefusalWords = {
  NOT_FOUND: 'That is no longer there. Someone may have changed it. Refresh to see the latest.',
  FORBIDDEN: 'You don’t have permission to change this setup.',
};

const UNDO_MS = 8000;

/** The row being edited: a saved rate, or a new rate for the item that the user picked. */
export type RateEdit = ItemKey &
  TypedRate & {
    item: ClientRate['item'];
    isNew: boolean;
    /** The saved rate that the typed one replaces, or null if there is none. */
    over: Rate | null;
  };

type Replacement = {
  item: ItemKey;
  /** The rate that should be replaced. Null if the item has none. */
  before: Rate | null;
  next: Rate | null;
  onStored: () => void;
  /** Called instead of saving if someone else has changed or removed the rate. Returns the message to show. */
  onOvertaken: (by: Rate | null) => string;
};

type RateChangesInput = {
  api: Pick<Bridge, 'getClientsSetup' | 'saveRate' | 'removeRate'>;
  clientId: string;
  /** The rates of this client only. */
  rates: readonly ClientRate[];
  canChange: boolean;
  onChanged: () => void;
  onFailure: (error: unknown) => void;
  onDraft: ReportDraft;
};

export function useRateChanges({ api, clientId, rates, canChange, onChanged, onFailure, onDraft }: RateChangesInput) {
  const [edit, setEdit] = useState<RateEdit | null>(null);
  const [removed, offerUndo] = useState<ClientRate | null>(null);
  const { run, busy, problem, setProblem } = useChange(onFailure, PROBLEMS);
  useIgnorePressesWhile(busy);
  const seenFor = useMsSinceUnexpectedChange(problem, edit && keyOf(edit));
  useDraft(onDraft, problem !== null || (edit !== null && isChanged(edit)));

  useEffect(() => {
    if (!removed) return;
    const timer = setTimeout(() => offerUndo(null), UNDO_MS);
    return () => clearTimeout(timer);
  }, [removed]);
  if (!canChange && removed) offerUndo(null);
  // If the rate was removed on another computer, its edited row is closed and the typed text is lost.
  if (edit && !edit.isNew && !rates.some(row => keyOf(row) === keyOf(edit))) setEdit(null);

  function begin(next: RateEdit) {
    offerUndo(null);
    setProblem(null);
    setEdit(next);
  }

  /** Replaces a rate on the server, unless someone else has changed it. */
  const replace = ({ item, before, next, onStored, onOvertaken }: Replacement) =>
    run(() =>
      // The user may have left this client and come back while an earlier change was still running.
      runOneAfterAnother(clientId, async () => {
        const key = { clientId, itemKind: item.itemKind, itemId: item.itemId };
        const isIt = (rate: ClientRate) => rate.clientId === clientId && keyOf(rate) === keyOf(key);
        const now = (await api.getClientsSetup()).rates.find(isIt)?.rate ?? null;
        // If an earlier attempt succeeded but its response was lost, the server already has the new rate. This must not count as
        // someone else's change.
        if (equalIgnoringEmptyFields(now, before) || equalIgnoringEmptyFields(now, next)) {
          await (next ? api.saveRate({ ...key, rate: next }) : api.removeRate(key));
          onStored();
        } else setProblem(onOvertaken(now));
        // `onChanged` starts a reload, which isn't awaited. Otherwise an Undo pressed during the reload would be lost, because
        // changes are ignored until this function ends.
        onChanged();
      }),
    );

  return {
    busy,
    problem,
    edit,
    /**
     * False while a change is running, and while the open row contains a rate that was refused. Another row would replace this
     * rate, and the client would be billed at the list price.
     */
    canOpenRow: !busy && (edit === null || problem === null),
    beginSaved: (row: ClientRate) => begin({ ...row, ...typedOf(row.rate), isNew: false, over: row.rate }),
    beginNew: ({ kind, itemId, shortCode, name, pricePaise }: Item) =>
      begin({
        itemKind: kind,
        itemId,
        item: { shortCode, name, listPricePaise: pricePaise },
        unit: '₹',
        typed: '',
        isNew: true,
        over: null,
      }),
    type: (edit: RateEdit, typed: TypedRate) => setEdit({ ...edit, ...typed }),
    /** Saves a typed rate (a client's special price). Returns false if the rate is invalid or can't be saved now. */
    save(edit: RateEdit): boolean {
      const read = reading(edit, listPriceOf(edit));
      if ('problem' in read || busy || !canChange || seenFor() < UNSEEN_MS) return false;
      replace({
        item: edit,
        before: edit.over,
        next: read.rate,
        onStored: () => setEdit(null),
        onOvertaken(by) {
          setEdit({ ...edit, over: by, isNew: edit.isNew || by === null });
          return by
            ? `Someone else set this rate to ${formatClientPrice({ ...edit, rate: by })}, so yours is not saved yet. Save again to replace theirs with yours.`
            : 'Someone else removed this rate, so yours is not saved yet. Save again to add yours.';
        },
      });
      return true;
    },
    cancel() {
      if (busy) return;
      setProblem(null);
      setEdit(null);
    },
    remove(row: ClientRate) {
      if (seenFor() < UNSEEN_MS) return;
      offerUndo(null);
      replace({
        item: row,
        before: row.rate,
        next: null,
        onStored: () => offerUndo(row),
        onOvertaken: () => 'Someone else changed this rate, so it was not removed. The list now shows the new rate.',
      });
    },
    /** The rate that was removed last, while the removal can still be undone. */
    removed,
    undo(row: ClientRate) {
      offerUndo(null);
      replace({
        item: row,
        before: null,
        next: row.rate,
        onStored: () => {},
        onOvertaken: () => `Someone else set a new ${labelOf(row)} rate, so the removed one was not put back.`,
      });
    },
    dismissUndo: () => offerUndo(null),
  };
}

/** Whether the typed rate differs from the saved one. For a new rate, any text counts as a change. An empty field never does. */
const isChanged = ({ unit, typed, over }: RateEdit): boolean =>
  typed !== '' && !(over && equalIgnoringEmptyFields(typedOf(over), { unit, typed }));
