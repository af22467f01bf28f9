import { useEffect, useState } from 'react';

export const SLOW_MS = 2000;

/** Says why a check takes its time: at once where it surely will, else only when it does. Mounted while a check runs. */
export function Checking({ offline = false }: { offline?: boolean }) {
  const [isSlow, setSlow] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), SLOW_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <p role="status" className="text-small text-muted">
      {(offline || isSlow) && 'Checking. This can take up to a minute when this computer is offline.'}
    </p>
  );
}
