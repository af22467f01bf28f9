import { useEffect, useRef, useState } from 'react';
import { useNewest } from './use-newest.ts';

export type Matches<Row> = {
  /** Null until the answer to exactly this query is in. */
  rows: readonly Row[] | null;
  /** An index; the first row's unless the person moved it. */
  highlighted: number;
  move: (by: 1 | -1) => void;
  /** The highlighted row, once the query is answered; none when nothing matches. Fails when the search is refused. */
  best: () => Promise<Row | undefined>;
  /** The latest search's, until another is answered. */
  refusal: { query: string; error: unknown } | null;
};

/** What matches a query while it is typed: each change searches at once, and only the newest answer counts. */
export function useMatches<Row>(query: string, find: (query: string) => Promise<Row[]>): Matches<Row> {
  const [answer, setAnswer] = useState<{ query: string; rows: Row[] } | null>(null);
  const [refusal, setRefusal] = useState<Matches<Row>['refusal']>(null);
  const [moved, setMoved] = useState<{ in: typeof answer; to: number }>({ in: null, to: 0 });
  const latestFind = useRef(find);
  latestFind.current = find;
  const asked = useRef<{ query: string; rows: Promise<Row[]> } | null>(null);
  const begin = useNewest();

  function search(query: string): Promise<Row[]> {
    const isNewest = begin();
    const rows = latestFind.current(query);
    asked.current = { query, rows };
    rows.then(
      rows => {
        if (!isNewest()) return;
        setAnswer({ query, rows });
        setRefusal(null);
      },
      error => {
        if (!isNewest()) return;
        asked.current = null;
        setRefusal({ query, error });
      },
    );
    return rows;
  }
  const latestSearch = useRef(search);
  latestSearch.current = search;

  useEffect(() => {
    if (query) {
      latestSearch.current(query);
      return;
    }
    begin();
    asked.current = null;
    setAnswer(null);
  }, [query, begin]);

  const rows = answer?.query === query && query ? answer.rows : null;
  const highlighted = moved.in === answer ? moved.to : 0;
  return {
    rows,
    highlighted,
    move: by => rows && setMoved({ in: answer, to: Math.max(0, Math.min(highlighted + by, rows.length - 1)) }),
    async best() {
      const found = await (asked.current?.query === query ? asked.current.rows : search(query));
      return found[highlighted] ?? found[0];
    },
    refusal,
  };
}
