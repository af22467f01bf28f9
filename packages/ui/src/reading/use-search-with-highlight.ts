import { isOneOfNames, type Names } from '@orvane/domain';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type RowSteps, useArrowPressCounter } from './use-arrow-press-counter.ts';
import { useNewestRequest } from './use-newest-request.ts';

type Answer<Row> = {
  query: string;
  rows: readonly Row[];
  /** Whether the search has found further rows, which aren't shown. */
  hasMore: boolean;
};

export type Matches<Row> = {
  /** The rows that match the current query, or null until its response has arrived. */
  rows: readonly Row[] | null;
  /**
   * The rows to show. For a moment after the query changes, these are still the previous query's rows, so that the list doesn't
   * flicker.
   */
  shown: Answer<Row> | null;
  /** The index of the highlighted row, or -1. */
  highlighted: number;
  /** The index of the row that Enter chooses: the highlighted one, or -1 if the user must press ↑ or ↓ first. */
  chosenByEnter: number;
  isMoved: boolean;
  move: RowSteps['take'];
  /** Highlights the row under the pointer. */
  point: (index: number) => void;
  /**
   * Resolves to the row that Enter chooses when the search has finished. Undefined means that nothing was found, and null that
   * Enter chooses none of the rows. Rejects if the search fails.
   */
  best: () => Promise<Row | null | undefined>;
  /** The error of the last failed search. It is removed when a later search succeeds. */
  refusal: { query: string; error: unknown } | null;
  /**
   * Searches for the same text again, because records may have been added or changed. The rows stay if the search fails, or if the
   * user has already moved to one of them. Resolves to true if the rows have changed.
   */
  searchAgain: () => Promise<boolean>;
};

type Picking<Row> = {
  /** How many rows are shown. `find` should return at least one more, if there are more. */
  limit: number;
  /** Whether the row can be chosen. Some rows are only shown. */
  canPick: (row: Row) => boolean;
  namesOf: (row: Row) => Names;
  /** Whether the user probably wants the first row, so that it is highlighted automatically. */
  isMeant?: (first: Row, query: string) => boolean;
  /** Whether Enter may choose the highlighted first row although the user hasn't pressed ↑ or ↓. */
  isSure?: (first: Row, query: string, rows: readonly Row[]) => boolean;
};

/** How long the last query's rows stay while a new search runs, in ms. Most searches take less time. */
const LINGER_MS = 250;

/** Searches whenever the query changes. Only the response to the newest search is used. */
export function useSearchWithHighlight<Row>(
  query: string,
  find: (query: string) => Promise<readonly Row[]>,
  {
    limit = Number.POSITIVE_INFINITY,
    canPick = () => true,
    namesOf = () => [],
    isMeant = () => true,
    isSure = () => true,
  }: Partial<Picking<Row>> = {},
): Matches<Row> {
  const [answer, setAnswer] = useState<Answer<Row> | null>(null);
  const [refusal, setRefusal] = useState<Matches<Row>['refusal']>(null);
  const steps = useArrowPressCounter(query);
  const [pointed, setPointed] = useState<{ rows: readonly Row[]; at: number } | null>(null);
  function lead(rows: readonly Row[], query: string): number {
    const pickable = rows.flatMap((row, index) => (canPick(row) ? [index] : []));
    const [first] = rows;
    // No row is highlighted automatically if the user probably doesn't want the first row. If they want it but can't choose it,
    // Enter must not choose the next row instead.
    const isBarred = first !== undefined && (canPick(first) ? !isMeant(first, query) : isOneOfNames(query, namesOf(first)));
    const from = pointed?.rows === rows ? Math.max(0, pickable.indexOf(pointed.at)) : isBarred ? -1 : 0;
    return pickable[steps.lead(pickable.length, from)] ?? -1;
  }
  function leadEnter(rows: readonly Row[], query: string): number {
    const [first] = rows;
    return first !== undefined && !steps.isMoved && !isSure(first, query, rows) ? -1 : lead(rows, query);
  }
  const asked = useRef<{ query: string; answer: Promise<Answer<Row>> } | null>(null);
  const begin = useNewestRequest();

  async function request(query: string): Promise<Answer<Row>> {
    const found = await find(query);
    return { query, rows: found.slice(0, limit), hasMore: found.length > limit };
  }
  function search(query: string): Promise<Answer<Row>> {
    const isNewest = begin();
    const answer = request(query);
    asked.current = { query, answer };
    answer.then(
      answer => {
        if (!isNewest()) return;
        setAnswer(answer);
        setRefusal(null);
      },
      error => {
        if (!isNewest()) return;
        asked.current = null;
        setAnswer(null);
        setRefusal({ query, error });
      },
    );
    return answer;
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

  const replaceRows = useEffectEvent((found: Answer<Row>): boolean => {
    const isChoosing = steps.isMoved || pointed?.rows === answer?.rows;
    if (found.query !== answer?.query || isChoosing || JSON.stringify(found.rows) === JSON.stringify(answer.rows)) return false;
    asked.current = { query: found.query, answer: Promise.resolve(found) };
    setAnswer(found);
    return true;
  });
  async function searchAgain(): Promise<boolean> {
    if (!query || answer?.query !== query) return false;
    const isNewest = begin();
    const found = await request(query).catch(() => null);
    return found !== null && isNewest() && replaceRows(found);
  }

  return {
    rows: answer?.query === query ? answer.rows : null,
    shown: query ? answer : null,
    highlighted: lead(answer?.rows ?? [], answer?.query ?? query),
    chosenByEnter: leadEnter(answer?.rows ?? [], answer?.query ?? query),
    isMoved: steps.isMoved,
    move: steps.take,
    point(at) {
      steps.forget();
      if (answer) setPointed({ rows: answer.rows, at });
    },
    async best() {
      const { rows } = await (asked.current?.query === query ? asked.current.answer : search(query));
      return rows[leadEnter(rows, query)] ?? (rows.length > 0 ? null : undefined);
    },
    refusal,
    searchAgain,
  };
}
