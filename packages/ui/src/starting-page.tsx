import { Loading } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import { BrandMark } from './access/brand-mark.tsx';
import { CENTRED } from './access/centred-card.tsx';

/** Most starts are over by then, as is the page's loading after each lock: a mark that only flashes by would disturb. */
const QUIET_MS = 300;

/** Stands in the window until it is known what to show. */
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
