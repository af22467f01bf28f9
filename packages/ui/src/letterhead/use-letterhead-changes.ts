// Changes letterheads on the server, one change at a time. If the user types a name and then presses a button, the name is saved
// first.
import type { LetterheadDetail, LetterheadSummary } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useRef, useState } from 'react';
import { equalIgnoringEmptyFields } from '../records/equal-ignoring-empty-fields.ts';
import { useChange } from '../records/use-change.ts';
import { useRegisterSaves } from '../saving/running-saves.ts';
import {
  createSetLetterheadUsesRequest,
  draftPutInUseMessage,
  nameOfCopy,
  switchedOnLetterheadMessage,
  type Use,
} from './letterhead-list.ts';
import { LETTERHEAD_PROBLEMS } from './letterhead-problems.ts';
import { useMakeLetterheadOnce } from './use-make-letterhead-once.ts';

type ChangesOptions = {
  api: Bridge;
  letterheads: readonly LetterheadSummary[];
  /**
   * Called before each change is sent to the server. The screen then keeps the letterhead open, even if the change removes it
   * from the filtered list.
   */
  onChange: () => void;
  /** Loads the letterheads again. */
  reload: () => Promise<unknown>;
  onFailure: (error: unknown) => void;
  /**
   * `id` is the copy, and `of` is the letterhead that was copied. The copy should be opened only if the user is still looking at
   * `of`.
   */
  onCopied: (id: string, of: string) => void;
};

const newDraftWords = (who: string) =>
  `${who} saved a newer draft, so nothing changed in print. Check it, then choose Use this again.`;

export function useLetterheadChanges({ api, letterheads, onChange, reload, onFailure, onCopied }: ChangesOptions) {
  const change = useChange(onFailure, LETTERHEAD_PROBLEMS);
  const naming = useChange(onFailure, LETTERHEAD_PROBLEMS);
  // The save of a new name also counts as running while the name waits for other changes.
  const followNaming = useRegisterSaves({});
  const make = useMakeLetterheadOnce(api, letterheads);
  const [message, setMessage] = useState<string | null>(null);
  /** Resolves when the last rename has finished. It never rejects, because a failed rename shows its own message. */
  const named = useRef<Promise<void>>(Promise.resolve());
  const changed = useRef<Promise<unknown>>(Promise.resolve());

  /**
   * Runs `work`, which changes a letterhead, and then reloads the letterheads. If a new name is still being saved, `work` waits
   * for that.
   */
  const run = (work: () => Promise<unknown>) => {
    onChange();
    setMessage(null);
    naming.setProblem(null);
    const running = change.run(async () => {
      await named.current;
      await work();
      await reload();
    });
    changed.current = Promise.all([changed.current, running]);
  };

  return {
    busy: change.busy,
    problem: change.problem ?? naming.problem,
    message,
    /**
     * Reloads the letterheads after the user has edited one. Without this, the user's own new draft would look like another
     * user's draft.
     */
    readAgain: () => run(async () => {}),
    /** Removes all messages. Call this when another letterhead is opened. */
    forget() {
      setMessage(null);
      change.setProblem(null);
      naming.setProblem(null);
    },
    rename(id: string, name: string) {
      onChange();
      change.setProblem(null);
      const save = async () => {
        await api.changeLetterhead(id, { name });
        await reload();
      };
      named.current = followNaming(Promise.all([named.current, changed.current]).then(() => naming.run(save)));
      return named.current;
    },
    /** Puts a letterhead's draft in use, unless someone has changed the draft since the user saw it. */
    putInUse: ({ id }: LetterheadSummary, read: LetterheadDetail | undefined) =>
      run(async () => {
        const { hasDraft, document, draftSavedBy } = await api.getLetterhead(id);
        const isNew = hasDraft && !equalIgnoringEmptyFields(document, read?.document);
        // biome-ignore lint/correctness/useHookAtTopLevel: `useLetterhead` is a request, not a hook.
        setMessage(isNew ? newDraftWords(draftSavedBy ?? 'Someone else') : draftPutInUseMessage(await api.useLetterhead(id)));
      }),
    switchOn: ({ id }: LetterheadSummary, use: Use) =>
      run(async () => {
        // Another computer may have changed which letterheads are used, so the list is loaded again.
        const { letterheads } = await api.listLetterheads();
        await api.setLetterheadUses(createSetLetterheadUsesRequest(letterheads, id, one => one === use));
        const switched = letterheads.find(one => one.id === id);
        if (switched) setMessage(switchedOnLetterheadMessage(letterheads, switched, use));
      }),
    hide: ({ id, hidden }: LetterheadSummary) => run(() => api.changeLetterhead(id, { hidden: !hidden })),
    copy: ({ id }: LetterheadSummary) =>
      run(async () => {
        const { name, document } = await api.getLetterhead(id);
        onCopied(await make({ name: nameOfCopy(name), from: { letterheadId: id } }, document), id);
      }),
  };
}

export type LetterheadChanges = ReturnType<typeof useLetterheadChanges>;
