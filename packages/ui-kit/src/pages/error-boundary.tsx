import { Component, type ReactNode } from 'react';

type FaultGuardProps = { instead: ReactNode; children: ReactNode };

/** An error boundary: if one of its children fails to render, `instead` is shown from then on. */
export class ErrorBoundary extends Component<FaultGuardProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override render() {
    return this.state.failed ? this.props.instead : this.props.children;
  }
}
