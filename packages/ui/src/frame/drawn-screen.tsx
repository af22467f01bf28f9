import { Loading } from '@orvane/ui-kit';
import { Component, type ReactNode, Suspense, useMemo } from 'react';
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
    <ScreenFault>
      <Suspense fallback={<Loading from="computer" />}>
        <Screen {...props} />
      </Suspense>
    </ScreenFault>
  );
}

/** Drawn again only for something new, and not whenever the frame is. */
function Screen({ draw, shell, target }: DrawnScreenProps) {
  return useMemo(() => draw(shell, target), [draw, shell, target]);
}

class ScreenFault extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override render() {
    if (!this.state.failed) return this.props.children;
    return (
      <p role="alert" className="p-4 font-semibold text-warn">
        This screen could not be shown. Refresh it to try again.
      </p>
    );
  }
}
