/** The state of an update of the application, as sent to the window. */
export interface UpdateStatus {
  state: 'none' | 'available' | 'downloading' | 'failed' | 'ready' | 'opened';
  appName: string;
  /** The operating system for which the update is published. Null if there is no update for this system. */
  platform: 'mac' | 'win' | null;
  /** The version of the available update. */
  version: string | null;
  /** The completed part of the download, from 0 to 1. */
  progress: number;
  failure: UpdateFailure | null;
  /** True if the lab's server refuses to sync until this computer is updated. */
  required: boolean;
}

/** `FAILED`: the installer could not be downloaded. `DAMAGED`: the downloaded file isn't the published one. */
export type UpdateFailure = 'FAILED' | 'DAMAGED';
