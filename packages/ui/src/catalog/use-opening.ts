import { useCallback, useRef, useState } from 'react';

/** In the place of a record's id, while a new one is made. */
export const NEW = 'new';

type Opening = { id: string; editor: string };

/**
 * Which record's editor is open beside a list: the chosen one, a new one, or until then the `first` one. `editor` is the open
 * editor's key. A new record's editor stays when it is saved, with what is typed meanwhile.
 */
export function useOpening(first: string | null) {
  const [chosen, setChosen] = useState<Opening | null>(null);
  const [round, setRound] = useState(1);
  const open = chosen ?? (first === null ? null : { id: first, editor: first });
  const latest = useRef(open);
  latest.current = open;
  return {
    id: open?.id ?? null,
    editor: open?.editor ?? null,
    isNew: open?.id === NEW,
    choose: (id: string | null) => setChosen(id === null ? null : { id, editor: id }),
    startNew() {
      setRound(round + 1);
      setChosen({ id: NEW, editor: `${NEW} ${round}` });
    },
    /** Typing keeps its record open, whatever the list shows. */
    keep: useCallback(() => setChosen(latest.current), []),
    /** The new record of that editor was saved, unless it has been left by now. */
    saved: (editor: string | null, id: string) => setChosen(now => (now?.editor === editor ? { ...now, id } : now)),
  };
}
