// Keeps track of the running save requests of the open record, such as an invoice. If the user wants to open another record or
// screen, the program first waits for these requests.
import { useLayoutEffect, useState, useSyncExternalStore } from 'react';

export type RecordSave = {
  isRunning: boolean;
  /** Whether the save failed, or needs an answer from the user first. */
  isRefused: boolean;
  /** The message if the save takes long, such as "Still recording the samples." */
  words: string;
  /** Saves typed changes at once, without the usual short delay. Called when the user wants to leave the record. */
  hurry?: () => unknown;
  /**
   * Called when the user gives up typed text that couldn't be saved. This function must discard the text, so that it isn't sent
   * later.
   */
  giveUp?: () => void;
};

export const SAVING_TYPED = 'Still saving what is typed.';
/** Shown if the save ends while the user is being asked whether to leave. */
export const SAVING_ENDED = 'Saving has ended. Stay to check that it worked.';

/**
 * `isLate` is true once the user was told that this save takes long. Actions such as opening another record then no longer wait
 * for the save.
 */
type Told = RecordSave & { isLate: boolean };

const saves = new Set<Told>();
const hearers = new Set<() => void>();

/**
 * Registers a save request of the open record. If the user wants to open another record or screen, the program first waits for
 * this request.
 */
export function useRegisterRecordSave({ isRunning, isRefused, words, hurry, giveUp }: RecordSave): void {
  const [save] = useState((): Told => ({ isRunning: false, isRefused: false, words, isLate: false }));
  // This is a layout effect, because `saves` must be up to date before the next click, which may close the record.
  useLayoutEffect(() => {
    saves.add(save);
    const isSame = save.isRunning === isRunning && save.isRefused === isRefused;
    Object.assign(save, { isRunning, isRefused, words, hurry, giveUp, isLate: save.isLate && isRunning });
    if (!isSame) tell();
  });
  useLayoutEffect(
    () => () => {
      saves.delete(save);
      // The record was closed, so a refused save no longer matters. It must not cancel the user's next action, such as opening
      // another record.
      save.isRefused = false;
      tell();
    },
    [save],
  );
}

function tell() {
  for (const hear of hearers) hear();
}

export function subscribeToSaveStatus(hear: () => void): () => void {
  hearers.add(hear);
  return () => hearers.delete(hear);
}

/**
 * The running saves that must end before the user can leave the record. Slow saves are left out once the user was told about
 * them.
 */
export const savesToWaitFor = (): Told[] => [...saves].filter(({ isRunning, isLate }) => isRunning && !isLate);

/** Discards refused changes, so that they aren't sent again. Changes that are still waiting are kept. */
export function discardRefusedSaves(): void {
  for (const save of saves) save.giveUp?.();
}

/**
 * Whether closing the window would interrupt a running save. Saves with `hurry` don't count, because the window waits for them
 * before it closes.
 */
export const isCutOffByClosing = (): boolean => [...saves].some(({ isRunning, hurry }) => isRunning && !hurry);

/** Returns the messages about saves that are still running after the maximum waiting time. */
export const listLateSaveMessages = (isTypingSent = false): string[] => [
  ...[...saves].filter(({ isRunning, isLate }) => isRunning && isLate).map(({ words }) => words),
  ...(isTypingSent ? [SAVING_TYPED] : []),
];

/** Returns the messages about slow saves that are still running, as one text. When a save ends, its message disappears. */
export const useLateSaves = (isTypingSent = false): string =>
  useSyncExternalStore(subscribeToSaveStatus, () => listLateSaveMessages(isTypingSent).join(' '));
