import { Loading } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import { BrandMark } from './access/brand-mark.tsx';
import { CENTRED } from './access/centred-card.tsx';

/** The delay before the logo appears, in ms. Most starts and reloads are faster, and the logo would only flicker. */
const QUIET_MS = 300;

export function StartingPage() {
  const [isShown, setShown] = useState(() => performance.now() > QUIET_MS);
  useEffect(() => {
    const timer = setTimeout(() => setShown(true), QUIET_MS - performance.now());
    return () => clearTimeout(timer);
  }, []);
  return (
    <main className={CENTRED}>
      {isShown && (
        <>
          <BrandMark size="hero" />
          <Loading from="computer" label="Starting…" />
        </>
      )}
    </main>
  );
}
