import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';

/** Returns the record from the last save's response, until the list that contains the record is loaded again. */
export function useSavedRecord<Saved>(listed: Saved | undefined) {
  const [answered, setAnswered] = useState<{ record: Saved; over: Saved | undefined } | null>(null);
  const latest = useLatest(listed);
  return {
    record: answered && answered.over === listed ? answered.record : listed,
    keep: (record: Saved) => setAnswered({ record, over: latest.current }),
  };
}
