// Every work screen: what opens under its id, and what it is handed. A screen without a row here is offered to nobody.
import type { SessionState, SessionUser } from '@orvane/contracts';
import type { ReactNode } from 'react';
import type { Bridge } from '../../../../src/shared/index.ts';
import type { ScreenId } from './menu/screen-table.ts';
import type { CounterLink, OpenTarget, ShellLink } from './shell-link.ts';

/**
 * Draws a screen, with the record to open on it when there is one. It is called as a function and never drawn as a component:
 * the registry is made anew whenever the session changes, and a new component would start the open screen afresh.
 */
export type DrawScreen = (shell: ShellLink | CounterLink, target?: OpenTarget) => ReactNode;

export type Screens = Readonly<Partial<Record<ScreenId, DrawScreen>>>;

/** Who works here, and for which lab. */
export interface Session {
  api: Bridge;
  user: SessionUser;
  /** As it was when the person's shell opened: a login that ends at the server later must not take typed work away. */
  loggedInOffline: boolean;
  state: SessionState;
  manualRelease: boolean;
  /** The company's labs are others than before. */
  onLabsChanged: () => void;
}

export function screensOf(_: Session): Screens {
  return {};
}
