import { type RefObject, useLayoutEffect } from 'react';

/** Lends a part's own way of being left to whoever holds the part, for as long as it shows. */
export function useLeaveRef<Leave>(holder: RefObject<Leave | null> | undefined, leave: Leave): void {
  useLayoutEffect(() => {
    if (!holder) return;
    holder.current = leave;
    return () => {
      if (holder.current === leave) holder.current = null;
    };
  });
}
