import { type RefObject, useEffect, useState } from 'react';
import type { EvaluatedEntry } from './entry-model.ts';

/**
 * Returns those of the values that are answers in words and too long for their one-line boxes, so that only a part can be read there.
 * `area` contains the boxes.
 */
export function useCutOffAnswers(area: RefObject<HTMLElement | null>, values: Iterable<EvaluatedEntry>): EvaluatedEntry[] {
  const answers = [...values].filter(
    ({ param: { resultType }, value }) => (resultType === 'choice' || resultType === 'text') && value !== '',
  );
  const texts = answers.map(({ param, value }) => `${param.code} ${value}`).join('\n');
  /** The parameters' codes, in one text so that React can compare them. */
  const [cutOff, setCutOff] = useState('');
  useEffect(() => {
    if (texts === '') return setCutOff('');
    const boxes = [...(area.current?.querySelectorAll<HTMLInputElement>('input[data-code]') ?? [])];
    // The observer also runs once at the start, after the browser's own layout. Measuring earlier would force a second layout.
    const observer = new ResizeObserver(() => {
      const tooNarrow = boxes.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth);
      setCutOff(tooNarrow.map(({ dataset }) => dataset.code).join('\n'));
    });
    for (const box of boxes) observer.observe(box);
    return () => observer.disconnect();
  }, [area, texts]);
  const codes = cutOff.split('\n');
  return answers.filter(({ param }) => codes.includes(param.code));
}
