import { Component, type ReactNode } from 'react';

type FaultGuardProps = { instead: ReactNode; children: ReactNode };

/** Keeps what fails in its parts to itself, and shows something else from then on. */
export class FaultGuard extends Component<FaultGuardProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override render() {
    return this.state.failed ? this.props.instead : this.props.children;
  }
}
