import type { LineTest } from '@orvane/application';
import { groupBySample } from '../worklist/lab-board.ts';
import { capColour } from './tube-cap.tsx';

/**
 * Finds names of sample types that say when the sample is taken, such as "Fluoride plasma, 2 hours after food" or "Plasma (PP)".
 * A 24-hour urine isn't meant, nor a sample that must arrive within an hour.
 */
const SAYS_WHEN =
  /\b(after|pp|ppbs|plbs)\b|\bpost(?!erior)|(?<!within )\b([1-9](st|nd|rd)?[ -]?h(rs?|ours?|pp)?|[1-9]\d+ ?min(ute)?s?)\b/i;

/**
 * Finds names such as "Plasma (F)" and "Serum, 8 hours fasting". These samples are the first of the day. A sample "after
 * breakfast" is a later one.
 */
const SAYS_FASTING = /(?<!break)fast|\bf(bs)?\b/i;

const isTakenLater = (name: string): boolean => SAYS_WHEN.test(name) && !SAYS_FASTING.test(name);

const wordsOf = (name: string): string[] => name.toLowerCase().match(/\p{L}{4,}/gu) ?? [];

/** Whether the sample `other` is taken in the same kind of tube as `later`. */
function isSameTube(later: string, other: string): boolean {
  const cap = capColour(later);
  if (cap !== capColour(other)) return false;
  // Names such as "Plasma (PP)" don't say the tube. It isn't that of "Sputum".
  return cap !== null || SAYS_FASTING.test(other) || wordsOf(later).some(word => wordsOf(other).includes(word));
}

/** The shortest usual time between an earlier sample and a later one, such as sugar before and after food, in ms. */
const SHORTEST_PAUSE_MS = 45 * 60_000;

/**
 * Returns the tests whose sample can't be taken yet, because an earlier sample in the same kind of tube is missing or was only
 * just taken. An example is the glucose after food, until some time after the fasting glucose.
 */
export function findTestsOfLaterSamples(tests: readonly LineTest[], now: Date): LineTest[] {
  const isMissingOrJustTaken = ({ stage, collectedAt }: LineTest) =>
    stage === 'waiting' || (collectedAt !== undefined && now.getTime() - Date.parse(collectedAt) < SHORTEST_PAUSE_MS);
  const samples = groupBySample(tests.filter(test => !test.split && isMissingOrJustTaken(test)));
  return samples.flatMap(([name, later], place) => {
    const isEarlier = ([other]: (typeof samples)[number], otherPlace: number) =>
      isSameTube(name, other) && (!isTakenLater(other) || otherPlace < place);
    return isTakenLater(name) && samples.some(isEarlier) ? later.filter(({ stage }) => stage === 'waiting') : [];
  });
}
