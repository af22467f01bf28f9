import { isNamed, type Names } from '@orvane/domain';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useNewest } from './use-newest.ts';
import { type RowSteps, useRowSteps } from './use-row-steps.ts';

type Answer<Row> = { query: string; rows: readonly Row[] };

export type Matches<Row> = {
  /** Null until the answer to exactly this query is in. */
  rows: readonly Row[] | null;
  /** What to show: for a moment the last query's answer, so that the list doesn't blink at each key. */
  shown: Answer<Row> | null;
  /** An index; of the rows that can be picked the first, unless the person moved it. -1 where there are none, or none is meant. */
  highlighted: number;
  isMoved: boolean;
  move: RowSteps['take'];
  /** For a list whose rows the pointer highlights. */
  point: (index: number) => void;
  /** The highlighted row, once the query is answered; none when nothing matches. Fails when the search is refused. */
  best: () => Promise<Row | undefined>;
  /** The latest search's, until another is answered. */
  refusal: { query: string; error: unknown } | null;
};

type Picking<Row> = {
  /** Some rows can be seen, but not picked. */
  canPick: (row: Row) => boolean;
  namesOf: (row: Row) => Names;
};

/** Long enough for any usual search. */
const LINGER_MS = 250;

/** What matches a query while it is typed: each change searches at once, and only the newest answer counts. */
export function useMatches<Row>(
  query: string,
  find: (query: string) => Promise<readonly Row[]>,
  { canPick, namesOf }: Picking<Row> = { canPick: () => true, namesOf: () => [] },
): Matches<Row> {
  const [answer, setAnswer] = useState<Answer<Row> | null>(null);
  const [refusal, setRefusal] = useState<Matches<Row>['refusal']>(null);
  const steps = useRowSteps(query);
  const [pointed, setPointed] = useState<{ rows: readonly Row[]; at: number } | null>(null);
  function lead(rows: readonly Row[]): number {
    const pickable = rows.flatMap((row, index) => (canPick(row) ? [index] : []));
    const [first] = rows;
    // Nobody who names what can't be picked means another one, unless they move there.
    const isBarred = first !== undefined && !canPick(first) && isNamed(query, namesOf(first));
    const from = pointed?.rows === rows ? Math.max(0, pickable.indexOf(pointed.at)) : isBarred ? -1 : 0;
    return pickable[steps.lead(pickable.length, from)] ?? -1;
  }
  const asked = useRef<{ query: string; rows: Promise<readonly Row[]> } | null>(null);
  const begin = useNewest();

  function search(query: string): Promise<readonly Row[]> {
    const isNewest = begin();
    const rows = find(query);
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
        setAnswer(null);
        setRefusal({ query, error });
      },
    );
    return rows;
  }
  const searchNow = useEffectEvent(search);
  useEffect(() => {
    if (!query) {
      begin();
      asked.current = null;
      return setAnswer(null);
    }
    searchNow(query);
    const timer = setTimeout(() => setAnswer(held => (held?.query === query ? held : null)), LINGER_MS);
    return () => clearTimeout(timer);
  }, [query, begin]);

  return {
    rows: answer?.query === query ? answer.rows : null,
    shown: query ? answer : null,
    highlighted: lead(answer?.rows ?? []),
    isMoved: steps.isMoved,
    move: steps.take,
    point(at) {
      steps.forget();
      if (answer) setPointed({ rows: answer.rows, at });
    },
    async best() {
      const rows = await (asked.current?.query === query ? asked.current.rows : search(query));
      return rows[lead(rows)];
    },
    refusal,
  };
}
