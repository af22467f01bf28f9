import type { StartupStatus } from './startup-status.ts';

/** The window's only way to the back end: one function for each request. A refused one fails with its code as the message. */
export interface Bridge {
  startup(): Promise<StartupStatus>;
}
