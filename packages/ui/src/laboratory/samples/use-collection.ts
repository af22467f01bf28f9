import type { LineTest, WorkInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useIsPressSeen } from '@orvane/ui-kit';
import { type SyntheticEvent, useState } from 'react';
import { useAnswer } from '../../reading/use-answer.ts';
import { useDoneMessage } from '../../reading/use-done-message.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import { addIds, type Ids, idsOf, NO_IDS, removeId } from '../id-sets.ts';
import { groupBySample, sampleKey, samplesToCollect } from '../worklist/lab-board.ts';
import { COLLECTION_PROBLEMS } from './collection-problems.ts';
import { collectionTime, toLocalInput } from './collection-time.ts';
import { findTestsOfLaterSamples } from './later-samples.ts';
import { isSampleRejectable, type RejectReason, rejectionReason } from './rejection.ts';

type CollectionBridge = Pick<Bridge, 'staff' | 'collect' | 'reject' | 'undoCollection'>;

export type CollectionProps = {
  api: CollectionBridge;
  line: WorkInvoiceLine;
  /** The lab's time zone. */
  timeZone: string;
  /** The staff id of the logged-in user. */
  staffId: string;
  now: () => Date;
  /**
   * Set if the user wants to reject a sample or undo a collection. No sample is ticked then, and the panel names the tests for
   * which it is too late.
   */
  start?: 'reject' | undefined;
  /** The tests that the user wants to record as collected. Without them, all samples are ticked that can be taken now. */
  chosenTestIds?: readonly string[] | undefined;
  /**
   * The ids of the tests whose samples this user has collected since opening the invoice on the screen. Only these collections
   * can be undone.
   */
  mine: Ids;
  onCollected: (labTestIds: string[]) => void;
  /** Called after a sample was rejected or its collection was undone. */
  onChanged: (labTestId: string) => void;
  /** Called after a refused request. Another computer may have changed the samples, so the invoice must be read again. */
  onRefused: () => void;
};

type Person = { id: string; name: string };

/**
 * Manages the collection of an invoice's samples: which ones are ticked, who took them and when. Only one request runs at a time.
 */
export function useCollection(props: CollectionProps) {
  const { api, line, timeZone, staffId, now, mine, onCollected, onChanged, onRefused } = props;
  const { busy, problem, setProblem, run: runAlone } = useAttempt(COLLECTION_PROBLEMS);
  const run = (work: () => Promise<unknown>) => runAlone(work, onRefused);
  const [message, setMessage] = useDoneMessage();
  /**
   * The ids of the tests whose samples the user has just recorded as collected. The loaded invoice may still list them as
   * waiting.
   */
  const [collectedHere, setCollectedHere] = useState(NO_IDS);
  const [unticked, setUnticked] = useState(() => findUntickedTests(props));
  const [chosenCollector, setCollector] = useState(staffId);
  const [shownTime] = useState(() => toLocalInput(now(), timeZone));
  const [typedTime, setTypedTime] = useState<string | null>(null);
  const [chosenToReject, setRejecting] = useState<LineTest | null>(null);
  const staff = useStaff(api);

  const tests = line.tests
    // Leaves out tests that were changed on two computers. If one such test were included, the back end would refuse all samples.
    .filter(({ split }) => !split)
    .map(
      (test): LineTest =>
        test.stage === 'waiting' && collectedHere.has(test.labTestId) ? { ...test, stage: 'collected' } : test,
    );
  // A colleague may enter results while the user is asked about the rejection, so the question must be about the current test.
  const rejecting = chosenToReject && (tests.find(({ labTestId }) => labTestId === chosenToReject.labTestId) ?? chosenToReject);
  const waiting = samplesToCollect(tests);
  const taken = groupBySample(tests.filter(isSampleRejectable));
  const isTicked = ({ labTestId }: LineTest) => !unticked.has(labTestId);
  const ticked = waiting.map(([, some]) => some.filter(isTicked)).filter(some => some.length > 0);

  const isSeen = useIsPressSeen(waiting.flatMap(([, some]) => some.map(({ labTestId }) => labTestId)).join());
  const collect = (press: SyntheticEvent<Element, UIEvent>) =>
    // Ignores a click if the samples have just changed. A sample that a colleague has just rejected would otherwise be recorded
    // as taken.
    isSeen(press) &&
    run(async () => {
      const ids = tests.filter(test => test.stage === 'waiting' && isTicked(test)).map(({ labTestId }) => labTestId);
      if (ids.length === 0) return setProblem('Tick at least one test to collect.');
      const time = collectionTime({ typed: typedTime, timeZone, placedAt: line.placedAt, now: now() });
      if ('problem' in time) return setProblem(time.problem);
      await api.collect(ids, chosenCollector, time.at);
      setCollectedHere(before => addIds(before, ...ids));
      onCollected(ids);
    });

  function waitsAgain({ labTestId, shortCode }: LineTest, what: string) {
    setMessage(`${shortCode}: ${what}. It is waiting for a sample again.`);
    setCollectedHere(before => removeId(before, labTestId));
    // No sample stays ticked. Otherwise, the next Enter would record one that nobody has taken.
    setUnticked(idsOf(line.tests));
    onChanged(labTestId);
  }

  return {
    busy,
    problem,
    message,
    waiting,
    taken,
    released: tests.filter(({ stage }) => stage === 'released'),
    notDone: tests.filter(({ stage }) => stage === 'not-done'),
    /** The tests that were changed on two computers. Nobody can work on them until someone has chosen whose work to keep. */
    split: line.tests.filter(({ split }) => split),
    isTicked,
    sampleCount: ticked.length,
    tick: ({ labTestId }: LineTest, isOn: boolean) =>
      setUnticked(before => (isOn ? removeId(before, labTestId) : addIds(before, labTestId))),
    collector: chosenCollector,
    setCollector,
    collectors: collectorsOf(staff ?? [], staffId),
    hasNoStaffList: staff?.length === 0,
    time: typedTime ?? shownTime,
    setTime: setTypedTime,
    collect,
    rejecting,
    /** The other tests made from the same sample. */
    sharing: (test: LineTest) =>
      tests.filter(other => other.labTestId !== test.labTestId && sampleKey(other) === sampleKey(test)),
    /** Opens the dialog that asks why a sample is rejected. */
    startRejecting(test: LineTest) {
      setProblem(null);
      setRejecting(test);
    },
    stopRejecting() {
      setProblem(null);
      setRejecting(null);
    },
    reject: (test: LineTest, reason: RejectReason, detail: string) =>
      run(async () => {
        await api.reject(test.labTestId, rejectionReason(reason, detail));
        setRejecting(null);
        waitsAgain(test, 'sample rejected');
      }),
    canUndo: ({ labTestId, stage }: LineTest) => stage === 'collected' && mine.has(labTestId),
    undo: (test: LineTest) =>
      run(async () => {
        await api.undoCollection(test.labTestId);
        waitsAgain(test, 'collection undone');
      }),
  };
}

export type Collecting = ReturnType<typeof useCollection>;

/**
 * Returns the ids of the tests that aren't ticked when the panel opens. Tests of collected samples are included. Otherwise, they
 * would be ticked once their sample is rejected.
 */
function findUntickedTests({ line: { tests }, now, start, chosenTestIds }: CollectionProps): Ids {
  const chosen = chosenTestIds ? tests.filter(({ labTestId }) => chosenTestIds.includes(labTestId)) : tests;
  const toTake = new Set(chosen.filter(({ stage }) => stage === 'waiting').map(sampleKey));
  for (const test of findTestsOfLaterSamples(chosen, now())) toTake.delete(sampleKey(test));
  const unticked = start === 'reject' ? tests : tests.filter(test => !toTake.has(sampleKey(test)));
  return idsOf(unticked);
}

/** Reads the lab's staff. Null until they are read. Empty if this computer has no staff list or may not read it. */
const useStaff = (api: Pick<Bridge, 'staff'>): readonly Person[] | null =>
  useAnswer('staff', () => api.staff().catch(() => [])).answer;

/** Lists who may have taken a sample: the logged-in user first, then the others by name. */
function collectorsOf(staff: readonly Person[], me: string): { value: string; label: string }[] {
  const self = staff.find(({ id }) => id === me);
  const others = staff.filter(({ id }) => id !== me).sort((a, b) => a.name.localeCompare(b.name));
  return [{ value: me, label: self ? `${self.name} (me)` : 'Me' }, ...others.map(({ id, name }) => ({ value: id, label: name }))];
}
