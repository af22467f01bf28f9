import { FaultGuard, Loading } from '@orvane/ui-kit';
import { Suspense, useMemo } from 'react';
import type { DrawScreen } from './screen-registry.tsx';
import type { CounterLink, OpenTarget, ShellLink } from './shell-link.ts';

type DrawnScreenProps = {
  draw: DrawScreen;
  shell: ShellLink | CounterLink;
  target: OpenTarget | undefined;
};

/** One screen of the registry. What its file or its code lets fail stays inside it: the frame and the other screens go on. */
export function DrawnScreen(props: DrawnScreenProps) {
  return (
    <FaultGuard instead={FAULT}>
      <Suspense fallback={<Loading from="computer" />}>
        <Screen {...props} />
      </Suspense>
    </FaultGuard>
  );
}

const FAULT = (
  <p role="alert" className="p-4 font-semibold text-warn">
    This screen could not be shown. Refresh it to try again.
  </p>
);

/** Drawn again only for something new, and not whenever the frame is. */
function Screen({ draw, shell, target }: DrawnScreenProps) {
  return useMemo(() => draw(shell, target), [draw, shell, target]);
}
