import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';

/**
 * Returns the saved record from the server's response until the list has been reloaded. After that, returns the record from the
 * list.
 */
export function useSavedRecord<Saved>(listed: Saved | undefined) {
  const [answered, setAnswered] = useState<{ record: Saved; over: Saved | undefined } | null>(null);
  const latest = useLatest(listed);
  return {
    record: answered && answered.over === listed ? answered.record : listed,
    keep: (record: Saved) => setAnswered({ record, over: latest.current }),
  };
}
