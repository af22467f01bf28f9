import { normaliseName } from '../named.ts';

/** Removes repeated sample types. "serum" and "Serum" are the same type, which keeps its first spelling. */
export const distinctSampleTypes = (sampleTypes: readonly string[]): string[] =>
  [...Map.groupBy(sampleTypes, normaliseName).values()].map(([first = '']) => first);
