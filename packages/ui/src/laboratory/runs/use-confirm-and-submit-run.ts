import type { RunTest } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { ignoreTypingAfterNothingOpened, LOOKS_UP_MS, useIgnorePressesWhile } from '@orvane/ui-kit';
import { type Dispatch, type RefObject, type SetStateAction, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useRegisterSaves } from '../../saving/running-saves.ts';
import { count } from '../../words/count.ts';
import { codeOf } from '../../words/refusal.ts';
import { describeRefusedValue } from '../entry/entry-check.ts';
import { isFocusInTest } from '../entry/entry-stops.ts';
import { entryProblem } from '../entry/save-words.ts';
import { CHANGED_ELSEWHERE } from '../entry-problems.ts';
import { type Ids, NO_IDS } from '../id-sets.ts';
import type { RunRowHandle } from './run-line.tsx';

/** A test that the user should check before submitting results. The notes say what the user may have missed. */
export type AskedRow = { row: RunTest; notes: string[] };

type RunSubmitOptions = {
  api: Pick<Bridge, 'submit'>;
  rows: readonly RunTest[] | null;
  ticked: Ids;
  handles: RefObject<ReadonlyMap<string, RunRowHandle>>;
  say: Dispatch<SetStateAction<string | null>>;
  onSubmitted: () => Promise<unknown>;
  onCancelled: () => void;
  /**
   * Called if another computer changed some of the `chosen` rows. Their typed values are already saved at this point, so
   * reloading the rows loses nothing.
   */
  onChangedElsewhere: (chosen: readonly RunRowHandle[]) => Promise<void>;
};

/** Submits the selected rows. Saves their values, asks the user to confirm, and then submits all rows or none. */
export function useConfirmAndSubmitRun({
  api,
  rows,
  ticked,
  handles,
  say,
  onSubmitted,
  onCancelled,
  onChangedElsewhere,
}: RunSubmitOptions) {
  const busy = useRef(false);
  /**
   * The ids of the rows that the user wants to submit. Their values can't be edited, even while the user is still asked to
   * confirm.
   */
  const [submitting, setSubmitting] = useState(NO_IDS);
  const [asked, setAsked] = useState<AskedRow[] | null>(null);
  const isRunning = submitting.size > 0 && asked === null;
  useIgnorePressesWhile(isRunning);
  const [isRefused, setRefused] = useState(false);
  const follow = useRegisterSaves({ isRefused: isRefused || asked !== null });

  const handlesOf = (chosen: readonly RunTest[]) => chosen.flatMap(({ labTestId }) => handles.current.get(labTestId) ?? []);

  /**
   * Returns the ticked rows whose values can be edited. If no row is ticked, returns every row in which all values are typed and
   * valid. Tests that must be repeated are then left out until they are changed.
   */
  function chosenRows(shown: readonly RunTest[]): RunRowHandle[] {
    const open = handlesOf(shown).filter(({ editable }) => editable);
    if (shown.some(({ labTestId }) => ticked.has(labTestId))) return open.filter(({ row }) => ticked.has(row.labTestId));
    return open.filter(({ check, unchanged }) => {
      const { typed, empty, refused } = check();
      return unchanged === null && typed && empty.length === 0 && refused.length === 0;
    });
  }

  /** Returns a message that explains why these rows can't be submitted, or null if they can. */
  function obstacle(chosen: readonly RunRowHandle[]): string | null {
    if (chosen.length === 0) return 'Nothing to submit. Tick rows with Space on the patient, or type every value of a row.';
    for (const { row, check } of chosen) {
      const [refused] = check().refused;
      if (refused) return `${row.dayNumber} ${refused.param.name} ${describeRefusedValue(refused)}. Put it right, then submit.`;
    }
    const untyped = chosen.find(({ check }) => !check().typed);
    return untyped ? `${untyped.row.dayNumber} has no value typed. Untick it, or type its values.` : null;
  }

  /** Called if these rows couldn't be submitted. Text typed right afterwards is ignored, because it was meant for other values. */
  function stay(chosen: readonly RunRowHandle[]) {
    setRefused(true);
    if (isFocusInTest(chosen.map(({ row }) => row.labTestId))) ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
  }

  async function submit(): Promise<void> {
    if (busy.current || !rows) return;
    setRefused(false);
    say(null);
    const chosen = chosenRows(rows);
    const why = obstacle(chosen);
    if (why) {
      ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
      return say(why);
    }

    busy.current = true;
    flushSync(() => setSubmitting(new Set(chosen.map(({ row }) => row.labTestId))));
    const saved = await Promise.all(chosen.map(({ flush }) => flush()));
    busy.current = false;
    const unsaved = chosen[saved.indexOf(false)];
    if (unsaved) {
      setSubmitting(NO_IDS);
      stay(chosen);
      const { dayNumber } = unsaved.row;
      // If the row that couldn't be saved has disappeared from the grid, a message already explains why. That message isn't
      // replaced.
      return say(said => said ?? `A row could not be saved, so nothing was submitted. Its row says why. Look at ${dayNumber}.`);
    }
    setAsked(chosen.map(handle => ({ row: handle.row, notes: notesOn(handle) })));
  }

  async function send(): Promise<void> {
    const chosen = handlesOf(asked?.map(({ row }) => row) ?? []);
    setAsked(null);
    if (busy.current) return;
    busy.current = true;
    try {
      await api.submit(chosen.map(({ row, latestId }) => ({ labTestId: row.labTestId, expectedLatestId: latestId() })));
      say(`${count(chosen.length, 'test', 'tests')} submitted.`);
      await onSubmitted();
    } catch (error) {
      const code = codeOf(error);
      stay(chosen);
      say(entryProblem(error));
      if (code === 'PATIENT_INVOICE_CANCELLED') onCancelled();
      if (CHANGED_ELSEWHERE.has(code)) await onChangedElsewhere(chosen);
    } finally {
      busy.current = false;
      setSubmitting(NO_IDS);
    }
  }

  function goBack() {
    setAsked(null);
    setSubmitting(NO_IDS);
  }

  return { submitting, asked, submit: () => follow(submit()), send: () => follow(send()), goBack };
}

function notesOn({ check, unchanged }: RunRowHandle): string[] {
  const { empty, doubtful } = check();
  return [
    ...(unchanged ? [unchanged] : []),
    ...empty.map(({ param }) => `${param.name} is empty and prints blank`),
    ...doubtful.map(({ param, value }) => `${param.name} ${value.trim()} is far outside the range`),
  ];
}
