// What the library changes on the server: one change at a time, where a press waits for a name that is being saved, and a name
// for the change that runs.
import type { LetterheadDetail, LetterheadSummary } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useRef, useState } from 'react';
import { sameContent } from '../records/same-content.ts';
import { useChange } from '../records/use-change.ts';
import { copyName, switchedWords, type Use, usedWords, usesRequest } from './letterhead-list.ts';
import { LETTERHEAD_PROBLEMS } from './letterhead-problems.ts';
import { useNewLetterhead } from './use-new-letterhead.ts';

type ChangesOptions = {
  api: Bridge;
  letterheads: readonly LetterheadSummary[];
  /** The open letterhead is changed. */
  onChange: () => void;
  /** Reads the library again. */
  reload: () => Promise<unknown>;
  onFailure: (error: unknown) => void;
  /** The copy was made; by now the person may have gone on from the letterhead that it is `of`. */
  onCopied: (id: string, of: string) => void;
};

const newDraftWords = (who: string) => `${who} has saved a new draft, so nothing went into use. Look at it before you use it.`;

export function useLetterheadChanges({ api, letterheads, onChange, reload, onFailure, onCopied }: ChangesOptions) {
  const change = useChange(onFailure, LETTERHEAD_PROBLEMS);
  const naming = useChange(onFailure, LETTERHEAD_PROBLEMS);
  const make = useNewLetterhead(api, letterheads);
  const [message, setMessage] = useState<string | null>(null);
  /** Never refused: a rename keeps its own words. */
  const named = useRef<Promise<void>>(Promise.resolve());
  const changed = useRef<Promise<unknown>>(Promise.resolve());

  /** Leaving the field to press a button saves the name first, so that the press must wait and not be lost. */
  const run = (work: () => Promise<unknown>) => {
    onChange();
    setMessage(null);
    naming.setProblem(null);
    const running = change.run(undefined, async () => {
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
    /** Until the draft that was just designed is read, it would be taken for someone else's. */
    readAgain: () => run(async () => {}),
    /** Another letterhead is looked at. */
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
      named.current = Promise.all([named.current, changed.current]).then(() => naming.run(undefined, save));
      return named.current;
    },
    /** Only the draft that was there to be looked at. */
    putInUse: ({ id }: LetterheadSummary, read: LetterheadDetail | undefined) =>
      run(async () => {
        const { hasDraft, document, draftSavedBy } = await api.getLetterhead(id);
        const isNew = hasDraft && !sameContent(document, read?.document);
        setMessage(isNew ? newDraftWords(draftSavedBy ?? 'Someone else') : usedWords(await api.useLetterhead(id)));
      }),
    switchOn: ({ id }: LetterheadSummary, use: Use) =>
      run(async () => {
        // Read anew: another computer may have moved the other use since the list was read.
        const { letterheads } = await api.listLetterheads();
        await api.setLetterheadUses(usesRequest(letterheads, id, one => one === use));
        const switched = letterheads.find(one => one.id === id);
        if (switched) setMessage(switchedWords(letterheads, switched, use));
      }),
    hide: ({ id, hidden }: LetterheadSummary) => run(() => api.changeLetterhead(id, { hidden: !hidden })),
    copy: ({ id }: LetterheadSummary) =>
      run(async () => {
        const { name, document } = await api.getLetterhead(id);
        onCopied(await make({ name: copyName(name), from: { letterheadId: id } }, document), id);
      }),
  };
}

export type LetterheadChanges = ReturnType<typeof useLetterheadChanges>;
