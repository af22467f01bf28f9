import { useOnPauseOrHidden } from '@orvane/ui-kit';
import { type RefObject, useRef } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useReloadCounter } from '../../reading/use-reload-counter.ts';
import type { AddNewRows } from './use-patient-rows-of-test.ts';

/**
 * Adds rows for samples that were collected after the grid was loaded, once the user pauses. If a row appeared while the user fills
 * in a column without looking, Enter in the last row would lead to a patient whom they don't expect.
 */
export function useAddNewRowsOnPause(
  shell: Pick<ShellLink, 'onSynced'>,
  area: RefObject<HTMLElement | null>,
  addNewRows: AddNewRows,
): void {
  const { round } = useReloadCounter(shell);
  const roundRead = useRef(round);
  useOnPauseOrHidden(area, async () => {
    if (roundRead.current === round) return;
    let isPausing = true;
    const endPause = () => {
      isPausing = false;
    };
    window.addEventListener('keydown', endPause, { capture: true });
    // If the user types again before the response arrives, or if the request fails, the next pause tries again.
    if (await addNewRows(() => isPausing)) roundRead.current = round;
    window.removeEventListener('keydown', endPause, { capture: true });
  });
}
