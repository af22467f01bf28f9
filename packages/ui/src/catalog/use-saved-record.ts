import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';

/** Returns a record as the last save returned it, until the list with the record is loaded again. */
export function useSavedRecord<Saved>(listed: Saved | undefined) {
  const [answered, setAnswered] = useState<{ record: Saved; over: Saved | undefined } | null>(null);
  const latest = useLatest(listed);
  return {
    record: answered && answered.over === listed ? answered.record : listed,
    keep: (record: Saved) => setAnswered({ record, over: latest.current }),
  };
}
