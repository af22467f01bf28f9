import { useEffect, useState } from 'react';

/**
 * Holds a password or code that the server sends only once. It is shown after the dialog that requested it has closed, because
 * only one dialog is open at a time. `forget` removes it for good.
 */
export function useSecretShownAfterDialog<Secret>(isAsking: boolean) {
  const [told, take] = useState<Secret | null>(null);
  const [shown, show] = useState<Secret | null>(null);
  useEffect(() => {
    if (told === null || isAsking) return;
    show(told);
    take(null);
  }, [told, isAsking]);
  return { shown, take, forget: () => show(null) };
}
