import type { LabTestRecord, SeenTest } from '@orvane/application';
import { ignoreTypingAfterNothingOpened, LOOKS_UP_MS, useIgnorePressesWhile, useLatest } from '@orvane/ui-kit';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useRegisterSaves } from '../../saving/running-saves.ts';
import { codeOf } from '../../words/refusal.ts';
import { CHANGED_ELSEWHERE } from '../entry-problems.ts';
import { describeRefusedValue, type EntryCheck } from './entry-check.ts';
import { isFocusInTest } from './entry-stops.ts';
import { entryProblem } from './save-words.ts';
import type { EntrySaves } from './use-entry-saves.ts';

export type SubmitOutcome = { sent: true } | { sent: false; why: string };

const valuesText = (count: number, what: string) => `${count} ${count === 1 ? 'value' : 'values'} ${what}`;

/** What the user may have missed in a test: empty values, doubtful values, and that it must be repeated but wasn't changed. */
export type AskedTest = Pick<EntryCheck, 'empty' | 'doubtful'> & Pick<SubmitOptions, 'unchanged'>;

type SubmitOptions = {
  labTestId: string;
  submitTests: (tests: SeenTest[]) => Promise<LabTestRecord[]>;
  saves: EntrySaves;
  isOpen: boolean;
  check: EntryCheck;
  /** Says that the test must be repeated, and that nobody has changed it yet. Null if this isn't so. */
  unchanged: string | null;
  onRefusedValue: (code: string) => void;
  /** Called after a submit. Reloads the test, and resolves when that has ended. */
  onSubmitted: () => Promise<unknown>;
};

/** Submits one test after saving its values. Until the submit ends, the values can't be edited. */
export function useSubmit(options: SubmitOptions) {
  const latest = useLatest(options);
  const underWay = useRef(false);
  /**
   * The values can only be edited while this is "open". After a submit they stay locked until the reloaded test is shown by a new
   * instance of the component.
   */
  const [phase, setPhase] = useState<'open' | 'submitting' | 'submitted'>('open');
  // Ignores keys during the submit, because users may type before the focus has moved to the next test.
  useIgnorePressesWhile(phase === 'submitting');
  const [problem, setProblem] = useState<string | null>(null);
  const [isOutdated, setOutdated] = useState(false);
  /** What the user is asked about before the submit. */
  const [asked, setAsked] = useState<AskedTest | null>(null);
  const follow = useRegisterSaves({ isRefused: problem !== null || asked !== null });

  /**
   * Locks the values at once, before the user can press another key. What is submitted must be exactly what was checked and
   * saved.
   */
  function lock() {
    underWay.current = true;
    flushSync(() => {
      setProblem(null);
      setPhase('submitting');
    });
  }

  /**
   * Unlocks the values after a failed submit. Text typed right afterwards is ignored, because it was probably meant for the next
   * test.
   */
  function stay() {
    setPhase('open');
    if (isFocusInTest([latest.current.labTestId])) ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
  }

  async function lockAndSave(): Promise<boolean> {
    lock();
    const isSaved = await latest.current.saves.flush();
    underWay.current = false;
    return isSaved;
  }

  async function send(): Promise<SubmitOutcome> {
    if (underWay.current) return { sent: false, why: 'a submit is already under way' };
    lock();
    const { labTestId, submitTests, saves, onSubmitted } = latest.current;
    try {
      await submitTests([{ labTestId, expectedLatestId: saves.latestId() }]);
      await onSubmitted();
      setPhase('submitted');
      return { sent: true };
    } catch (error) {
      const why = entryProblem(error);
      setProblem(why);
      setOutdated(CHANGED_ELSEWHERE.has(codeOf(error)));
      stay();
      return { sent: false, why };
    } finally {
      underWay.current = false;
    }
  }

  /**
   * Submits the test. Asks the user first if values are empty or doubtful, or if the test must be repeated and hasn't changed.
   */
  async function submit(): Promise<void> {
    const { isOpen, check, unchanged, onRefusedValue } = latest.current;
    if (!isOpen || underWay.current) return;
    setProblem(null);
    const [refused] = check.refused;
    if (refused) {
      setProblem(`${refused.param.name} ${describeRefusedValue(refused)}. Put it right, then submit.`);
      onRefusedValue(refused.param.code);
      ignoreTypingAfterNothingOpened();
      return;
    }
    const isSaved = await lockAndSave();
    if (isSaved && check.empty.length === 0 && check.doubtful.length === 0 && !unchanged) {
      await send();
      return;
    }
    if (!isSaved) return stay();
    setPhase('open');
    setAsked({ ...check, unchanged });
  }

  /**
   * Submits the test as part of "Submit complete tests", without asking the user anything. If the test was not sent, returns the
   * reason.
   */
  async function submitComplete(): Promise<SubmitOutcome> {
    const { isOpen, check, unchanged } = latest.current;
    const { empty, doubtful } = check;
    const [refused] = check.refused;
    const notSent = (why: string): SubmitOutcome => ({ sent: false, why });
    if (!isOpen) return notSent('not open for values');
    if (refused) return notSent(`a value ${describeRefusedValue(refused)}`);
    if (empty.length > 0) return notSent(valuesText(empty.length, 'empty'));
    if (doubtful.length > 0) return notSent(valuesText(doubtful.length, 'doubtful'));
    if (unchanged) return notSent('still has its old values');
    if (await lockAndSave()) return send();
    stay();
    return notSent('a value is not saved');
  }

  return {
    submitting: phase !== 'open',
    problem,
    isOutdated,
    submit: () => follow(submit()),
    submitComplete: () => follow(submitComplete()),
    asked,
    send: () => follow(send()),
    setAsked,
  };
}
