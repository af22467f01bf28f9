import type { Bridge } from '@orvane/requests';
import type { LetterheadSpace } from '@orvane/templates';
import { CheckboxField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useAnswer } from '../reading/use-answer.ts';

/** This computer's own choice: whether documents carry the letterhead, or leave its room to the paper. */
export type Paper = { space: LetterheadSpace; choose: (next: LetterheadSpace) => void };

/** Nothing where the bridge given can't tell or keep the choice. */
export function usePaper(api: Partial<Pick<Bridge, 'letterheadSpace' | 'setLetterheadSpace'>>): Paper | undefined {
  const { letterheadSpace, setLetterheadSpace } = api;
  const { answer: kept } = useAnswer(letterheadSpace ? 'kept' : null, async () => letterheadSpace?.());
  const [chosen, setChosen] = useState<LetterheadSpace>();
  if (!letterheadSpace || !setLetterheadSpace) return undefined;
  // An unread choice leaves the letterhead on.
  const space = chosen ?? kept ?? 'print';
  return {
    space,
    choose(next) {
      if (next === space) return;
      setLetterheadSpace(next).then(
        () => setChosen(next),
        () => {}, // The tick shows what is kept.
      );
    },
  };
}

export function PaperChoice({ paper, disabled = false }: { paper: Paper | undefined; disabled?: boolean }) {
  if (!paper) return null;
  return (
    <CheckboxField
      label="Without letterhead"
      checked={paper.space === 'blank'}
      disabled={disabled}
      onChange={blank => paper.choose(blank ? 'blank' : 'print')}
    />
  );
}
