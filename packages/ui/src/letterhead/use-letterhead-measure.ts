import type { LetterheadMeasure } from '@orvane/templates';
import { useCallback, useEffect, useState } from 'react';
import { loadLetterheadFonts } from './letterhead-fonts.ts';
import { canvasLetterheadMeasure } from './screen-faces.ts';

/** Loading while there is neither a measure nor a failure. */
type MeasureState = { measure: LetterheadMeasure; failed: false } | { measure: null; failed: boolean };

export type LetterheadMeasureState = MeasureState & { retry: () => void };

const LOADING: MeasureState = { measure: null, failed: false };

/** The screen's measure of letterhead text, once its fonts are there. */
export function useLetterheadMeasure({
  fonts,
  makeMeasure = canvasLetterheadMeasure,
}: {
  fonts?: FontFaceSet;
  makeMeasure?: () => LetterheadMeasure;
} = {}): LetterheadMeasureState {
  const [attempt, setAttempt] = useState(0);
  const [state, setState] = useState<MeasureState>(LOADING);

  useEffect(() => {
    let isLatest = true;
    setState(LOADING);
    loadLetterheadFonts(fonts).then(
      () => isLatest && setState({ measure: makeMeasure(), failed: false }),
      () => isLatest && setState({ measure: null, failed: true }),
    );
    return () => {
      isLatest = false;
    };
  }, [attempt, fonts, makeMeasure]);

  const retry = useCallback(() => setAttempt(count => count + 1), []);
  return { ...state, retry };
}
