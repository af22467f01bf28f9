import type { LetterheadSpace } from '@orvane/templates';
import { CheckboxField } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import type { Bridge } from '../../../../src/shared/index.ts';

/** This computer's own choice: whether documents carry the letterhead, or leave its room to the paper. */
export type Paper = { space: LetterheadSpace; choose: (next: LetterheadSpace) => void };

/** Nothing where the bridge given can't tell or keep the choice. */
export function usePaper(api: Partial<Pick<Bridge, 'letterheadSpace' | 'setLetterheadSpace'>>): Paper | undefined {
  const [space, setSpace] = useState<LetterheadSpace>('print');
  const { letterheadSpace, setLetterheadSpace } = api;

  useEffect(() => {
    let isOpen = true;
    letterheadSpace?.().then(
      kept => {
        if (isOpen) setSpace(kept);
      },
      () => {}, // An unread choice leaves the letterhead on.
    );
    return () => {
      isOpen = false;
    };
  }, [letterheadSpace]);

  if (!letterheadSpace || !setLetterheadSpace) return undefined;
  return {
    space,
    choose(next) {
      if (next === space) return;
      setLetterheadSpace(next).then(
        () => setSpace(next),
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
