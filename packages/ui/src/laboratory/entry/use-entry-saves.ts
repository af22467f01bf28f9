import type { LabTestRecord } from '@orvane/application';
import type { ResultEntry } from '@orvane/contracts';
import type { LabTestStage } from '@orvane/domain';
import { useLatest } from '@orvane/ui-kit';
import { useLayoutEffect, useRef } from 'react';
import { isSavingHeldUp } from './save-words.ts';
import { type SaveState, useAutosave } from './use-autosave.ts';
import { type Entry, type EntryField, REMARK } from './use-entry.ts';

/** Sends all of a test's values; refused when the test holds a later record than the one named. */
type SaveTest = (results: ResultEntry[], remark: string, expectedLatestId: string | null) => Promise<Pick<LabTestRecord, 'id'>>;

type SavedTest = { results: readonly ResultEntry[]; remark: string; stage: LabTestStage; latestId: string | null };

export interface EntrySaves extends SaveState {
  /** Something typed can't be saved as it stands, and is lost once the screen goes. */
  isUnsavable: boolean;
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
export function useEntrySaves(save: SaveTest, entry: Entry, saved: SavedTest, delayMs?: number): EntrySaves {
  const latest = useLatest(entry);
  const chain = useRef({ lastSent: saved, lastSaved: saved, seen: saved.latestId });

  async function send(what: { results: ResultEntry[]; remark: string }) {
    const { current } = chain;
    current.lastSent = { ...saved, ...what };
    try {
      const { id } = await save(what.results, what.remark, current.seen);
      current.seen = id;
      current.lastSaved = current.lastSent;
    } catch (refusal) {
      // The next save falls back on what is really kept.
      current.lastSent = current.lastSaved;
      throw refusal;
    }
  }

  const { status, problem, schedule, hold, flush } = useAutosave(send, delayMs);
  function asTyped(heldBack: EntryField | null = null) {
    const { savableResults, remark } = latest.current;
    const { lastSent } = chain.current;
    return {
      results: savableResults(lastSent.results, heldBack),
      remark: heldBack === REMARK ? lastSent.remark : remark,
    };
  }

  const { edits } = entry;
  // An approver may release a submitted test at any moment, and what is half typed must not go out with it.
  const isAwaited = saved.stage === 'submitted';
  const typing = isAwaited ? entry.typing : null;
  /** Handing the test in changes its stage, and must not send once more what was typed before. */
  const scheduled = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `asTyped` reads its values from refs, so that of any render returns the latest.
  useLayoutEffect(() => {
    if (edits === scheduled.current) return;
    if (typing !== null) return hold(asTyped);
    scheduled.current = edits;
    schedule(() => asTyped(isAwaited ? latest.current.typing : null));
  }, [edits, typing, isAwaited, schedule, hold]);

  return {
    status,
    problem,
    isUnsavable: isSavingHeldUp({ status, problem }) || (edits > 0 && entry.problems.length > 0),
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
