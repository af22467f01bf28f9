import { DOUBLE_CLICK_MS } from '@orvane/ui-kit';
import { useRef } from 'react';

/**
 * For a save that was held back, since what it was decided on has changed: pressed again, it goes out on what shows now. The second
 * of a double press was still meant for what showed before.
 */
export function useSecondPress() {
  const heldBackAt = useRef(Number.NEGATIVE_INFINITY);
  return {
    heldBack() {
      heldBackAt.current = performance.now();
    },
    isSecond: () => performance.now() - heldBackAt.current < DOUBLE_CLICK_MS,
  };
}
