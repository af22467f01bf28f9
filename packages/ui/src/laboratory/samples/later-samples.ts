import type { LineTest } from '@orvane/application';
import { groupBySample, sampleName } from '../worklist/lab-board.ts';
import { capColour } from './tube-cap.tsx';

/**
 * Finds names of sample types that say when the sample is taken, such as "Fluoride plasma, 2 hours after food" or "Plasma (PP)".
 * A 24-hour urine isn't meant, nor a sample that must arrive within an hour.
 */
const SAYS_WHEN = /\b(after|post|post-?prandial|pp|ppbs)\b|(?<!within )\b[1-9] ?(h|hrs?|hours?)\b/i;

/** Whether the name of the test's sample type says when the sample is taken. */
export const saysWhenTaken = (test: LineTest): boolean => SAYS_WHEN.test(sampleName(test));

/** The shortest usual time between two such samples, in ms. */
const SHORTEST_PAUSE_MS = 45 * 60_000;

/**
 * Returns the tests whose sample can't be taken yet, because an earlier sample in the same kind of tube is missing or was only just
 * taken. An example is the glucose after food, until some time after the fasting glucose.
 */
export function findTestsOfLaterSamples(tests: readonly LineTest[], now: Date): LineTest[] {
  const isMissingOrJustTaken = ({ stage, collectedAt }: LineTest) =>
    stage === 'waiting' || (collectedAt !== undefined && now.getTime() - Date.parse(collectedAt) < SHORTEST_PAUSE_MS);
  const samples = groupBySample(tests.filter(test => !test.split && isMissingOrJustTaken(test)));
  return samples.flatMap(([name, later], place) => {
    const isEarlier = ([other]: (typeof samples)[number], otherPlace: number) =>
      capColour(other) === capColour(name) && (!SAYS_WHEN.test(other) || otherPlace < place);
    return SAYS_WHEN.test(name) && samples.some(isEarlier) ? later.filter(({ stage }) => stage === 'waiting') : [];
  });
}
