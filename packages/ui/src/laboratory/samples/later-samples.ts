import type { LineTest } from '@orvane/application';
import { samplesToCollect } from '../worklist/lab-board.ts';
import { capColour } from './tube-cap.tsx';

/**
 * Finds names of sample types that say when the sample is taken, such as "Fluoride plasma, 2 hours after food" or "Plasma (PP)".
 * A 24-hour urine isn't meant, nor a sample that must arrive within an hour.
 */
const SAYS_WHEN = /\b(after|post|post-?prandial|pp|ppbs)\b|(?<!within )\b[1-9] ?(h|hrs?|hours?)\b/i;

/**
 * Returns the tests whose sample can't be taken yet, because an earlier sample in the same kind of tube still has to be taken. An
 * example is the glucose after food, while the fasting glucose isn't collected.
 */
export function findTestsOfLaterSamples(tests: readonly LineTest[]): LineTest[] {
  const samples = samplesToCollect(tests.filter(({ split }) => !split));
  return samples.flatMap(([name, later], place) => {
    const isEarlier = ([other]: (typeof samples)[number], otherPlace: number) =>
      capColour(other) === capColour(name) && (!SAYS_WHEN.test(other) || otherPlace < place);
    return SAYS_WHEN.test(name) && samples.some(isEarlier) ? later : [];
  });
}
