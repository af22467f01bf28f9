import { useOnDialogOpened } from '@orvane/ui-kit';
import { type Dispatch, type SetStateAction, useCallback, useState } from 'react';

type Words = string | null;

/**
 * A message about the last action. It is cleared when a dialog opens, because screen readers would otherwise read it again when
 * the dialog closes.
 */
export function useDoneMessage(): [words: Words, say: Dispatch<SetStateAction<Words>>, goOn: () => void] {
  const [words, say] = useState<Words>(null);
  const goOn = useCallback(() => say(null), []);
  useOnDialogOpened(goOn);
  return [words, say, goOn];
}
