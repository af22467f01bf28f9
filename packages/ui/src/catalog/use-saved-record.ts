import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';

/**
 * After a save, returns the record from the server's response. Once the list has been reloaded, returns the record from the list
 * again.
 */
export function useSavedRecord<Saved>(listed: Saved | undefined) {
  const [answered, setAnswered] = useState<{ record: Saved; over: Saved | undefined } | null>(null);
  const latest = useLatest(listed);
  return {
    record: answered && answered.over === listed ? answered.record : listed,
    keep: (record: Saved) => setAnswered({ record, over: latest.current }),
  };
}
