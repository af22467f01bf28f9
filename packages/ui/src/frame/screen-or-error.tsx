import { ErrorBoundary, Loading } from '@orvane/ui-kit';
import { Suspense, useMemo } from 'react';
import type { CounterLink, OpenTarget, ShellLink } from '../menu/shell-link.ts';
import type { DrawScreen } from './screen-registry.tsx';

type DrawnScreenProps = {
  draw: DrawScreen;
  shell: ShellLink | CounterLink;
  target: OpenTarget | undefined;
};

/** Renders one page. If the page fails, an error message is shown in its place, and the menu and other pages keep working. */
export function ScreenOrError(props: DrawnScreenProps) {
  return (
    <ErrorBoundary instead={FAULT}>
      <Suspense fallback={<Loading from="computer" />}>
        <Screen {...props} />
      </Suspense>
    </ErrorBoundary>
  );
}

const FAULT = (
  <p role="alert" className="p-4 font-semibold text-warn">
    This screen could not be shown. Refresh it to try again.
  </p>
);

/** `useMemo` prevents the page from rendering again whenever the menu or the header around it renders. */
function Screen({ draw, shell, target }: DrawnScreenProps) {
  return useMemo(() => draw(shell, target), [draw, shell, target]);
}
