import { useEffect, useState } from 'react';

export const SLOW_MS = 2000;

/**
 * Explains why checking a password or PIN takes long. The text appears immediately if the computer is offline, otherwise after
 * two seconds. Render this component only during the check.
 */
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
