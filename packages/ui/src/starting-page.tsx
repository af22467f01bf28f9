import { Loading } from '@orvane/ui-kit';
import { BrandMark } from './access/brand-mark.tsx';
import { CENTRED } from './access/centred-card.tsx';

/** Stands in the window until it is known what to show. */
export function StartingPage() {
  return (
    <main className={CENTRED}>
      <BrandMark size="hero" />
      <Loading from="computer" label="Starting…" />
    </main>
  );
}
