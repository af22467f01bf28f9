// Changes of one client's rates. They are sent one after another, and none overwrites a rate that someone else has changed in the
// meantime.
import type { Bridge } from '@orvane/requests';
import { UNSEEN_MS, useMsSinceUnexpectedChange } from '@orvane/ui-kit';
import { useCallback, useEffect, useReducer, useRef, useState } from 'react';
import { equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';
import { problemText } from '../../records/office-problems.ts';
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

/** An edited row that the user has confirmed, with the typed rate. */
type Save = RateEdit & { rate: Rate };

type Replacement = {
  item: ItemKey;
  /** The rate that should be replaced. Null if the item has none. */
  before: Rate | null;
  next: Rate | null;
  onStored: () => void;
  /** Called instead of saving if someone else has changed or removed the rate. Returns the message to show. */
  onOvertaken: (by: Rate | null) => string;
};

type Refusal = { problem: string; unsaved: readonly Save[] };

/** Errors that happened after the user had left the client's Rates tab, by client id. They are shown when the tab opens again. */
const untold = new Map<string, Refusal>();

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
  /** Counts the changes that were stopped because someone else had changed the same client price. */
  const [heldBack, holdBack] = useReducer((times: number) => times + 1, 0);
  const seenFor = useMsSinceUnexpectedChange(heldBack);

  useEffect(() => {
    if (!removed) return;
    const timer = setTimeout(() => offerUndo(null), UNDO_MS);
    return () => clearTimeout(timer);
  }, [removed]);
  if (!canChange && (edit || removed)) {
    setEdit(null);
    offerUndo(null);
  }
  // If the rate was removed on another computer, its edited row is closed and the typed text is lost.
  if (edit && !edit.isNew && !rates.some(row => keyOf(row) === keyOf(edit))) setEdit(null);

  function begin(next: RateEdit) {
    offerUndo(null);
    setProblem(null);
    setEdit(next);
  }

  /** Rates that the user has confirmed, but the server hasn't saved yet. */
  const [queue] = useState(() => ({ sending: null as Save | null, waiting: [] as readonly Save[] }));
  const [, drawQueue] = useReducer((times: number) => times + 1, 0);
  const inQueue = () => [queue.sending, ...queue.waiting].filter(one => one !== null);
  const isSent = (edit: RateEdit) => inQueue().some(one => keyOf(one) === keyOf(edit));
  /** Rates that were not saved because of an error. Each stays in this list until it is sent again or cancelled. */
  const [unsaved, setUnsaved] = useState<readonly Save[]>([]);
  const addUnsaved = useCallback((more: readonly Save[]) => setUnsaved(before => [...before, ...more]), []);
  const forgetUnsaved = (item: ItemKey) => setUnsaved(before => before.filter(one => keyOf(one) !== keyOf(item)));
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    // Shows the error if saving failed while this tab was closed. First waits for running saves, because they may still fail.
    runOneAfterAnother(clientId, async () => {
      const refusal = untold.get(clientId);
      if (!refusal || !isShown.current) return;
      untold.delete(clientId);
      setProblem(refusal.problem);
      addUnsaved(refusal.unsaved);
    });
    return () => {
      isShown.current = false;
    };
  }, [clientId, setProblem, addUnsaved]);
  // The unsaved rates whose rows aren't being edited. The table doesn't show these rates, so the error message must name their
  // items.
  const unseen = unsaved.filter(one => !edit || keyOf(one) !== keyOf(edit));

  // A rate that is being sent doesn't count as unsaved input.
  const isTyped = edit !== null && !isSent(edit) && isChanged(edit);
  useDraft(onDraft, isTyped || problem !== null || unseen.length > 0);

  function keepUntold(problem: string) {
    if (!isShown.current) untold.set(clientId, { problem, unsaved: inQueue() });
  }

  function takeNext(): Replacement | null {
    const [next = null, ...rest] = queue.waiting;
    queue.sending = next;
    queue.waiting = rest;
    return next && replacementOf(next);
  }

  /**
   * Saves the client's new rates one after another, beginning with `first`. Continues after the screen was closed, but stops at
   * the first error.
   */
  function change(first?: Replacement) {
    run(() =>
      runOneAfterAnother(clientId, async () => {
        try {
          let next = first ?? takeNext();
          while (next && (await replace(next))) next = takeNext();
        } catch (error) {
          keepUntold(problemText(error, PROBLEMS));
          throw error;
        } finally {
          addUnsaved(inQueue());
          queue.sending = null;
          queue.waiting = [];
        }
      }),
    );
  }

  /** Replaces a rate on the server, unless someone else has changed it. Returns whether the new rate was saved. */
  async function replace({ item, before, next, onStored, onOvertaken }: Replacement): Promise<boolean> {
    const key = { clientId, itemKind: item.itemKind, itemId: item.itemId };
    const isIt = (rate: ClientRate) => rate.clientId === clientId && keyOf(rate) === keyOf(key);
    const now = (await api.getClientsSetup()).rates.find(isIt)?.rate ?? null;
    // If an earlier attempt succeeded but its response was lost, the server already has the new rate. This must not count as
    // someone else's change.
    const isFree = equalIgnoringEmptyFields(now, before) || equalIgnoringEmptyFields(now, next);
    if (isFree) {
      await (next ? api.saveRate({ ...key, rate: next }) : api.removeRate(key));
      onStored();
    } else {
      const words = onOvertaken(now);
      holdBack();
      setProblem(words);
      keepUntold(words);
    }
    // `onChanged` starts a reload, which isn't awaited. Otherwise an Undo pressed during the reload would be lost, because changes
    // are ignored until this function ends.
    onChanged();
    return isFree;
  }

  function replacementOf(save: Save): Replacement {
    // Changes the edited row only if it is still the one that was saved. The user may have opened another.
    const settle = (next: RateEdit | null) => setEdit(now => (now && keyOf(now) === keyOf(save) ? next : now));
    return {
      item: save,
      before: save.over,
      next: save.rate,
      onStored: () => settle(null),
      onOvertaken(by) {
        settle({ ...save, over: by, isNew: save.isNew || by === null });
        return by
          ? `Someone else set this rate to ${formatClientPrice({ ...save, rate: by })}, so yours is not saved yet. Save again to replace theirs with yours.`
          : 'Someone else removed this rate, so yours is not saved yet. Save again to add yours.';
      },
    };
  }

  const notSaved = unseen.length > 0 && `Not saved: ${unseen.map(labelOf).join(', ')}.`;
  return {
    busy,
    problem: [problem, notSaved].filter(Boolean).join(' '),
    edit,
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
    type: (edit: RateEdit, typed: TypedRate) => !isSent(edit) && setEdit({ ...edit, ...typed }),
    /**
     * Adds a typed rate (a client's special price) to the changes that wait to be saved. Returns false if the rate is invalid or
     * can't be saved now.
     */
    save(edit: RateEdit): boolean {
      const read = reading(edit, listPriceOf(edit));
      if ('problem' in read || isSent(edit) || seenFor() < UNSEEN_MS) return false;
      forgetUnsaved(edit);
      queue.waiting = [...queue.waiting, { ...edit, rate: read.rate }];
      drawQueue();
      change();
      return true;
    },
    cancel(edit: RateEdit) {
      setProblem(null);
      setEdit(null);
      forgetUnsaved(edit);
      queue.waiting = queue.waiting.filter(one => keyOf(one) !== keyOf(edit));
    },
    remove(row: ClientRate) {
      if (seenFor() < UNSEEN_MS) return;
      offerUndo(null);
      change({
        item: row,
        before: row.rate,
        next: null,
        onStored() {
          forgetUnsaved(row);
          offerUndo(row);
        },
        onOvertaken: () => 'Someone else changed this rate, so it was not removed. The list now shows the new rate.',
      });
    },
    /** The rate that was removed last, while the removal can still be undone. */
    removed,
    undo(row: ClientRate) {
      offerUndo(null);
      change({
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
