import type { LabTestRecord } from '@orvane/application';
import type { ResultEntry } from '@orvane/contracts';
import type { LabTestStage } from '@orvane/domain';
import { useLatest } from '@orvane/ui-kit';
import { useLayoutEffect, useRef } from 'react';
import { cutLongValue, isBlank, isTooLong, mapResultsByCode } from './entry-model.ts';
import { isSavingHeldUp } from './save-words.ts';
import { type SaveState, useAutosave } from './use-autosave.ts';
import type { Entry } from './use-entry.ts';

/** Saves all values of a test. Refused if the test already has a newer record than `expectedLatestId`. */
type SaveTest = (results: ResultEntry[], remark: string, expectedLatestId: string | null) => Promise<Pick<LabTestRecord, 'id'>>;

type SavedTest = { results: readonly ResultEntry[]; remark: string; stage: LabTestStage; latestId: string | null };

export interface EntrySaves extends SaveState {
  /** True if something typed can't be saved and will be lost when the screen closes. */
  isUnsavable: boolean;
  /** Saves the waiting changes immediately, without the usual delay. Resolves to whether everything is saved. */
  flush(): Promise<boolean>;
  /** Saves the values on the screen immediately, even if the user has changed none of them. */
  saveNow(): Promise<boolean>;
  /**
   * Saves the typed values immediately. Call this when the user wants to close the test. Resolves to messages that say what
   * couldn't be saved, or to an empty list. `name` and `prefix` are texts for these messages, such as the test's name.
   */
  leave(name: string, prefix?: string): Promise<string[]>;
  /** The id of the test's newest record, as far as this screen knows. */
  latestId(): string | null;
}

/** Shortens a long text, so that it fits into a message. */
const beginningOf = (text: string) => (text.length > 60 ? `${text.slice(0, 60)}…` : text);

/** Saves one test's values while they are typed. A save is refused if another computer has changed the test meanwhile. */
export function useEntrySaves(save: SaveTest, entry: Entry, saved: SavedTest, delayMs?: number): EntrySaves {
  const latest = useLatest(entry);
  const chain = useRef({ first: saved, lastSent: saved, lastSaved: saved, seen: saved.latestId });

  async function send(what: { results: ResultEntry[]; remark: string }) {
    const { current } = chain;
    current.lastSent = { ...saved, ...what };
    try {
      const { id } = await save(what.results, what.remark, current.seen);
      current.seen = id;
      current.lastSaved = current.lastSent;
    } catch (refusal) {
      // The save failed, so the next one must start from the values that were really saved.
      current.lastSent = current.lastSaved;
      throw refusal;
    }
  }

  /**
   * If a typed value is too long, its beginning may have been saved while the user was typing. Returns the saved results with
   * such texts marked as incomplete, and such numbers replaced by their earlier values. Null if nothing needs a correction.
   */
  function correctSavedBeginnings() {
    const { first, lastSaved } = chain.current;
    const { entries, evaluated } = latest.current;
    const before = mapResultsByCode(first.results);
    const isBeginning = ({ code, value }: ResultEntry) =>
      isTooLong(entries.get(code)?.value ?? '') && value !== before.get(code)?.value;
    if (!lastSaved.results.some(isBeginning)) return null;
    const results = lastSaved.results.flatMap(result => {
      const { code } = result;
      const [typed, param] = [entries.get(code), evaluated.get(code)?.param];
      if (!typed || !param || !isBeginning(result)) return result;
      const cut = cutLongValue(param, typed);
      return isBlank(cut) ? (before.get(code) ?? []) : cut;
    });
    return { results, remark: lastSaved.remark };
  }

  // An approver may release a submitted test at any moment. So its values are saved only when the user leaves a field, and never
  // half typed.
  const savesOnLeave = saved.stage === 'submitted';
  const { status, problem, schedule, sendWaiting, flush } = useAutosave(send, {
    delayMs: savesOnLeave ? null : delayMs,
    makeAfterDiscard: correctSavedBeginnings,
  });
  function asTyped() {
    const { savableResults, remark } = latest.current;
    return { results: savableResults(chain.current.lastSent.results), remark };
  }

  const { edits, typing } = entry;
  // biome-ignore lint/correctness/useExhaustiveDependencies: `asTyped` reads from refs, so every version of it returns the latest values.
  useLayoutEffect(() => {
    if (edits > 0) schedule(asTyped);
  }, [edits, schedule]);
  useLayoutEffect(() => {
    if (savesOnLeave && typing === null) sendWaiting();
  }, [savesOnLeave, typing, sendWaiting]);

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
        const field = `${prefix}${param?.name ?? code}`;
        if (!isTooLong(value)) return `${field} ${beginningOf(value.trim())} is not saved.`;
        if (!isSaved) return `${field} is too long, and its beginning may be saved.`;
        return `${field} is too long, so ${param?.resultType === 'text' ? 'its end is not saved' : 'it is saved as empty'}.`;
      });
      return isSaved ? refused : [...refused, `${name}: what is typed is not saved.`];
    },
    latestId: () => chain.current.seen,
  };
}
