import { useDialogOpening } from '@orvane/ui-kit';
import { type Dispatch, type SetStateAction, useCallback, useState } from 'react';

type Words = string | null;

/**
 * What was done last, in words. They go once the next thing begins: when a dialog opens, after which a screen reader would say them
 * again, and when the screen calls the third function.
 */
export function useDone(): [words: Words, say: Dispatch<SetStateAction<Words>>, goOn: () => void] {
  const [words, say] = useState<Words>(null);
  const goOn = useCallback(() => say(null), []);
  useDialogOpening(goOn);
  return [words, say, goOn];
}
