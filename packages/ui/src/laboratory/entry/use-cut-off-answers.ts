import { useLatest } from '@orvane/ui-kit';
import { type RefObject, useEffect, useState } from 'react';
import type { EvaluatedEntry } from './entry-model.ts';

/** Returns the answers in words that are cut off by their boxes in `area`, and could be mistaken for other answers. */
export function useCutOffAnswers(area: RefObject<HTMLElement | null>, values: Iterable<EvaluatedEntry>): EvaluatedEntry[] {
  const answers = [...values].filter(
    ({ param: { resultType }, value }) => (resultType === 'choice' || resultType === 'text') && value !== '',
  );
  const latestAnswers = useLatest(answers);
  const texts = answers.map(({ param, value }) => `${param.code} ${value}`).join('\n');
  /** The parameters' codes, in one text so that React can compare them. */
  const [cutOff, setCutOff] = useState('');
  useEffect(() => {
    if (texts === '') return setCutOff('');
    const boxes = [...(area.current?.querySelectorAll<HTMLInputElement>('input[data-code]') ?? [])];
    // The observer also runs once at the start, after the browser's own layout. Measuring earlier would force a second layout.
    const observer = new ResizeObserver(() => {
      const tooNarrow = boxes.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth);
      const unclear = tooNarrow.filter(box =>
        latestAnswers.current.some(answer => answer.param.code === box.dataset.code && couldBeMistaken(answer, box)),
      );
      setCutOff(unclear.map(({ dataset }) => dataset.code).join('\n'));
    });
    for (const box of boxes) observer.observe(box);
    return () => observer.disconnect();
  }, [area, texts, latestAnswers]);
  const codes = cutOff.split('\n');
  return answers.filter(({ param }) => codes.includes(param.code));
}

/**
 * Whether a cut-off answer could be mistaken for another one. "Slightly turb" can only be "Slightly turbid". But "Present (+"
 * could be several choices, and "Non-reactive (s" is easily read as "Non-reactive". A free text could continue in any way.
 */
function couldBeMistaken({ param, value }: EvaluatedEntry, { scrollWidth, clientWidth }: HTMLInputElement): boolean {
  if (param.resultType === 'text') return true;
  const readable = value.slice(0, Math.floor((value.length * clientWidth) / scrollWidth) - 1);
  return param.options.some(option => option !== value && (option.startsWith(readable) || readable.startsWith(option)));
}
