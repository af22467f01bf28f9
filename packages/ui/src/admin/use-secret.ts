import { useEffect, useState } from 'react';

/**
 * A password or code that the server tells once. It shows when the dialog that asked for it has closed, since one dialog never
 * stands over another, and is gone for good once it was read.
 */
export function useSecret<Secret>(isAsking: boolean) {
  const [told, take] = useState<Secret | null>(null);
  const [shown, show] = useState<Secret | null>(null);
  useEffect(() => {
    if (told === null || isAsking) return;
    show(told);
    take(null);
  }, [told, isAsking]);
  return { shown, take, forget: () => show(null) };
}
