import type { LetterheadMeasure } from '@orvane/templates';
import { useCallback, useState } from 'react';
import { useAnswer } from '../reading/use-answer.ts';
import { loadLetterheadFonts } from './letterhead-fonts.ts';
import { canvasLetterheadMeasure } from './screen-faces.ts';

export interface LetterheadMeasureState {
  /** Measures texts in the letterhead fonts. Null while the fonts are loading, and after they failed to load. */
  measure: LetterheadMeasure | null;
  failed: boolean;
  retry: () => void;
}

/** Loads the letterhead fonts, and then returns a function to measure text in them. */
export function useLetterheadMeasure({
  fonts,
  makeMeasure = canvasLetterheadMeasure,
}: {
  fonts?: FontFaceSet;
  makeMeasure?: () => LetterheadMeasure;
} = {}): LetterheadMeasureState {
  const [attempt, setAttempt] = useState(1);
  const { answer, refusal } = useAnswer(`fonts ${attempt}`, async () => {
    await loadLetterheadFonts(fonts);
    return makeMeasure();
  });
  const retry = useCallback(() => setAttempt(count => count + 1), []);
  return { measure: answer, failed: refusal !== null, retry };
}
