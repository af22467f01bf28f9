import type { LabTestRecord, SeenTest } from '@orvane/application';
import { useHeldPresses, useLatest } from '@orvane/ui-kit';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useRecordSave } from '../../saving/record-saves.ts';
import { delayLeavingUntilSaved } from '../../saving/wait-for-running-saves.ts';
import { codeOf } from '../../words/refusal.ts';
import { CHANGED_ELSEWHERE } from '../entry-problems.ts';
import { holdBack, holdBackIn } from './blind-typing.ts';
import type { EntryCheck } from './entry-check.ts';
import { entryProblem } from './save-words.ts';
import type { EntrySaves } from './use-entry-saves.ts';

export type SubmitOutcome = { sent: true } | { sent: false; why: string };

const valuesText = (count: number, what: string) => `${count} ${count === 1 ? 'value' : 'values'} ${what}`;

type SubmitOptions = {
  labTestId: string;
  shortCode: string;
  submitTests: (tests: SeenTest[]) => Promise<LabTestRecord[]>;
  saves: EntrySaves;
  isOpen: boolean;
  check: EntryCheck;
  onRefusedValue: (code: string) => void;
  /** Settles once the test was read as it now is. */
  onSubmitted: () => Promise<unknown>;
};

/** Submits one test after its last save, one submit at a time. While it submits, its values take no typing. */
export function useSubmit(options: SubmitOptions) {
  const latest = useLatest(options);
  const underWay = useRef(false);
  /** Submitted, its values stay locked until the test is shown as it now is. */
  const [phase, setPhase] = useState<'open' | 'submitting' | 'submitted'>('open');
  // Whoever types on doesn't see that the cursor has yet to go to the next test.
  useHeldPresses(phase === 'submitting');
  const [problem, setProblem] = useState<string | null>(null);
  const [isOutdated, setOutdated] = useState(false);
  /** What the person is asked about before it goes. */
  const [asked, setAsked] = useState<EntryCheck | null>(null);
  useRecordSave({
    isRunning: phase === 'submitting',
    isRefused: problem !== null || asked !== null,
    words: `Still submitting ${options.shortCode}.`,
  });

  /** From here on not one more key reaches a value: what is checked and saved is what goes out. */
  function lock() {
    underWay.current = true;
    flushSync(() => {
      setProblem(null);
      setPhase('submitting');
    });
  }

  /** The cursor stays in its value, though the person meant to go on to the next test. */
  function stay() {
    setPhase('open');
    holdBackIn([latest.current.labTestId]);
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

  /** By the person: asks about empty and doubtful values first. */
  async function submit(): Promise<void> {
    const { isOpen, check, onRefusedValue } = latest.current;
    if (!isOpen || underWay.current) return;
    setProblem(null);
    const [refused] = check.refused;
    if (refused) {
      setProblem(`${refused.param.name} can’t be saved as typed. Put it right, then submit.`);
      onRefusedValue(refused.param.code);
      holdBack();
      return;
    }
    const isSaved = await lockAndSave();
    if (isSaved && check.empty.length === 0 && check.doubtful.length === 0) {
      await send();
      return;
    }
    if (!isSaved) return stay();
    setPhase('open');
    setAsked(check);
  }

  /** With all complete tests of the invoice: asks nothing, and says why it was not sent. */
  async function submitComplete(): Promise<SubmitOutcome> {
    const { isOpen, check } = latest.current;
    const { refused, empty, doubtful } = check;
    const notSent = (why: string): SubmitOutcome => ({ sent: false, why });
    if (!isOpen) return notSent('not open for values');
    if (refused.length > 0) return notSent('a value can’t be saved as typed');
    if (empty.length > 0) return notSent(valuesText(empty.length, 'empty'));
    if (doubtful.length > 0) return notSent(valuesText(doubtful.length, 'doubtful'));
    if (await lockAndSave()) return send();
    stay();
    return notSent('a value is not saved');
  }

  return {
    submitting: phase !== 'open',
    problem,
    isOutdated,
    submit: () => delayLeavingUntilSaved(submit()),
    submitComplete,
    asked,
    send: () => delayLeavingUntilSaved(send()),
    setAsked,
  };
}
