import type { LabTestRecord } from '@orvane/application';
import type { ResultEntry } from '@orvane/contracts';
import { useCallback, useLayoutEffect, useRef } from 'react';
import { type SaveState, useAutosave } from './use-autosave.ts';
import type { Entry } from './use-entry.ts';

/** Sends all of a test's values; refused when the test holds a later record than the one named. */
type SaveTest = (results: ResultEntry[], remark: string, expectedLatestId: string | null) => Promise<Pick<LabTestRecord, 'id'>>;

export interface EntrySaves extends SaveState {
  /** Saves what waits; answers whether everything is saved. */
  flush(): Promise<boolean>;
  /** Saves what is on screen though nobody typed it. */
  saveNow(): Promise<boolean>;
  /** Saves what waits, and says what is still not saved. */
  leave(name: string, prefix?: string): Promise<string[]>;
  /** The latest record of the test that this screen knows. */
  latestId(): string | null;
}

/** A finding may be too long to be saved, and then to be told whole. */
const beginningOf = (text: string) => (text.length > 60 ? `${text.slice(0, 60)}…` : text);

/** Saves one test's values as they are typed, each save following the record that the one before it made. */
export function useEntrySaves(
  save: SaveTest,
  entry: Entry,
  saved: readonly ResultEntry[],
  latestId: string | null,
  delayMs?: number,
): EntrySaves {
  const latest = useRef(entry);
  latest.current = entry;
  const chain = useRef({ lastSent: saved, lastSaved: saved, seen: latestId });

  async function send({ results, remark }: { results: ResultEntry[]; remark: string }) {
    const { current } = chain;
    current.lastSent = results;
    try {
      const { id } = await save(results, remark, current.seen);
      current.seen = id;
      current.lastSaved = results;
    } catch (refusal) {
      // The next save falls back on what is really kept.
      current.lastSent = current.lastSaved;
      throw refusal;
    }
  }

  const { status, problem, schedule, flush } = useAutosave(send, delayMs);
  const asTyped = useCallback(() => {
    const { savableResults, remark } = latest.current;
    return { results: savableResults(chain.current.lastSent), remark };
  }, []);

  const { edits } = entry;
  useLayoutEffect(() => {
    if (edits > 0) schedule(asTyped);
  }, [edits, schedule, asTyped]);

  return {
    status,
    problem,
    flush,
    saveNow() {
      schedule(asTyped);
      return flush();
    },
    async leave(name, prefix = '') {
      const isSaved = await flush();
      const { problems, evaluated } = latest.current;
      const refused = problems.map(code => {
        const { param, value = '' } = evaluated.get(code) ?? {};
        return `${prefix}${param?.name ?? code} ${beginningOf(value.trim())} is not saved.`;
      });
      return isSaved ? refused : [...refused, `${name}: what is typed is not saved.`];
    },
    latestId: () => chain.current.seen,
  };
}
