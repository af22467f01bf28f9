import type { Bridge } from '@orvane/requests';
import type { LetterheadSpace } from '@orvane/templates';
import { CheckboxField } from '@orvane/ui-kit';
import { useSyncExternalStore } from 'react';
import { useAnswer } from '../reading/use-answer.ts';

/** This computer's setting for documents: print the letterhead, or leave its space empty for paper that already has one. */
export type Paper = { space: LetterheadSpace; choose: (next: LetterheadSpace) => void };

/** The setting that the user has saved since the page was loaded. Screens that stay open behind the others also show it. */
let chosen: LetterheadSpace | undefined;
const listeners = new Set<() => void>();

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function noteChosen(next: LetterheadSpace): void {
  chosen = next;
  for (const listener of listeners) listener();
}

/**
 * Reads and changes this computer's setting for documents: print the letterhead, or leave its space empty. Returns undefined if
 * `api` lacks the functions for this setting.
 */
export function usePaper(api: Partial<Pick<Bridge, 'letterheadSpace' | 'setLetterheadSpace'>>): Paper | undefined {
  const { letterheadSpace, setLetterheadSpace } = api;
  const { answer: kept } = useAnswer(letterheadSpace ? 'kept' : null, async () => letterheadSpace?.());
  const saved = useSyncExternalStore(subscribe, () => chosen);
  if (!letterheadSpace || !setLetterheadSpace) return undefined;
  // While the setting is loading or can't be loaded, the checkbox shows the default: documents are printed with the letterhead.
  // Printing itself always uses the stored setting.
  const space = saved ?? kept ?? 'print';
  return {
    space,
    choose(next) {
      if (next === space) return;
      setLetterheadSpace(next).then(
        () => noteChosen(next),
        () => {}, // If saving fails, the checkbox still shows the saved setting.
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
