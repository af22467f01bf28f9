import { ignoreTypingAfterNothingOpened, Notice, READS_MS } from '@orvane/ui-kit';
import { useEffect } from 'react';

/**
 * Says that the form for a new patient still contains somebody typed earlier. `emptiedBy` is the button that empties the form. The
 * user may expect an empty form and already be typing another name, so typed text is ignored for a moment.
 */
export function TypedEarlierNotice({ emptiedBy }: { emptiedBy: string }) {
  useEffect(() => {
    // A shortcut that opens a text box, such as Ctrl+N, allows typing at the end of its event. So this must come later.
    const timer = setTimeout(() => ignoreTypingAfterNothingOpened(READS_MS));
    return () => clearTimeout(timer);
  }, []);
  return <Notice>{`This patient was typed earlier. To add someone else, press ${emptiedBy} first.`}</Notice>;
}
