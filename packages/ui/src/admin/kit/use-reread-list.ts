import type { MailboxHandle } from '@orvane/ui-kit';
import { useCallback, useEffect, useRef, useState } from 'react';

/** Reads a list screen again after a change. Where the change took away the control that had the focus, the list takes it. */
export function useRereadList<Data>(reload: () => Promise<Data | null>) {
  const list = useRef<MailboxHandle>(null);
  const [readings, setReadings] = useState(0);
  useEffect(() => {
    if (readings > 0 && document.activeElement === document.body) list.current?.focusList();
  }, [readings]);

  const readAgain = useCallback(async () => {
    const read = await reload();
    setReadings(count => count + 1);
    return read;
  }, [reload]);
  return { list, readAgain };
}
