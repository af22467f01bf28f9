import { useLayoutEffect, useRef, useState } from 'react';
import { hearPresses, holdPresses } from './hear-presses.ts';
import { hearTypedAhead } from './typed-ahead.ts';

/** Stands once in each window, before all else: hears its presses, and says when some were dropped. */
export function Presses() {
  const [isMissed, tell] = useState(false);
  const notice = useRef<HTMLParagraphElement>(null);
  useLayoutEffect(hearTypedAhead, []);
  useLayoutEffect(() => hearPresses(tell), []);
  // Shown anew, it stands over a dialog that has opened since.
  useLayoutEffect(() => {
    if (isMissed) notice.current?.showPopover();
  }, [isMissed]);
  return (
    isMissed && (
      <p
        ref={notice}
        role="alert"
        popover="manual"
        className="fixed inset-auto top-4 left-1/2 m-0 w-max max-w-[calc(100vw-32px)] -translate-x-1/2 rounded-field border border-warn bg-paper px-3 py-2 text-body font-semibold text-warn shadow-over"
      >
        You went on while this was changing. Nothing after it was taken. Press Esc to go on.
      </p>
    )
  );
}

/** Whatever is pressed while a decision waits for its answer was meant for what comes after it. */
export function useHeldPresses(isWaiting: boolean): void {
  useLayoutEffect(() => (isWaiting ? holdPresses() : undefined), [isWaiting]);
}
