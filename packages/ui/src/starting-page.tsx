import { Loading } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import { BrandMark } from './access/brand-mark.tsx';
import { CENTRED } from './access/centred-card.tsx';

/** The delay before the logo appears, in ms. Without it, the logo would flicker when the application starts fast. */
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
