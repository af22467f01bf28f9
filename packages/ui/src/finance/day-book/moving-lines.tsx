import { useIsPressSeen } from '@orvane/ui-kit';
import type { ReactNode } from 'react';

type MovingLinesProps = {
  /** The keys of the lines, in the order in which they are shown. */
  order: readonly string[];
  children: ReactNode;
};

/**
 * Surrounds a list of entries. Its lines move, for example, after an entry was voided or corrected. A click just after that was
 * probably meant for another line, so it is ignored.
 */
export function MovingLines({ order, children }: MovingLinesProps) {
  // When the first lines appear in the empty list, no line has moved. So a click counts at once.
  const isSeen = useIsPressSeen(order.join(), order.length > 0);
  return <div onPointerDownCapture={event => isSeen(event)}>{children}</div>;
}
