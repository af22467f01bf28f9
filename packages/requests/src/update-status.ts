/** Where the application stands with a newer version of itself, as the window reads it. */
export interface UpdateStatus {
  state: 'none' | 'available' | 'downloading' | 'failed' | 'ready' | 'opened';
  appName: string;
  /** Null where nothing is published for this kind of computer. */
  platform: 'mac' | 'win' | null;
  /** The version on offer. */
  version: string | null;
  /** The part of the download that is done, 0 to 1. */
  progress: number;
  failure: UpdateFailure | null;
  /** Whether the lab's server holds this computer back until it is updated. */
  required: boolean;
}

/** The installer did not arrive, or it is not the file that was published. */
export type UpdateFailure = 'FAILED' | 'DAMAGED';
