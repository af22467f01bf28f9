// Keeps a list of the running saves. Opening another record, locking, closing the window and everything else that would interrupt
// a save first waits until the save has ended. The hooks for saving, such as `useAttempt`, register their saves by themselves.
import { useCallback, useLayoutEffect, useState, useSyncExternalStore } from 'react';

/** How long the user waits at most for running saves before going on, in ms. */
export const LONGEST_WAIT_MS = 3000;

const SCOPES = ['record', 'screen', 'session'] as const;

/**
 * What the user can leave, the smallest first. Locking, logging out, closing the window and changing the lab leave the session.
 */
export type SaveScope = (typeof SCOPES)[number];

export type SaveDetails = {
  /**
   * Leaving this interrupts the save. Most saves belong to their record, which is the default. A save that belongs to the session
   * goes on while the user opens other records and screens.
   */
  belongsTo?: SaveScope;
  /** Whether the save failed, or needs an answer from the user first. */
  isRefused?: boolean;
  /** Whether typed changes wait for the next automatic save. */
  isWaiting?: boolean;
  /** Saves typed changes at once, without the usual short delay. Called when the user wants to leave, and when the form closes. */
  hurry?: () => Promise<unknown>;
  /**
   * Called when the user gives up typed text that couldn't be saved. This function must discard the text, so that it isn't sent
   * later.
   */
  giveUp?: () => void;
};

/** Shown if a save still runs when the user has waited for `LONGEST_WAIT_MS` and is asked whether to leave. */
export const STILL_SAVING = 'Still saving. If you go on, anything that isn’t saved yet may be lost.';
/** Shown if the save ends while the user is being asked whether to leave. */
export const SAVING_ENDED = 'Saving has ended. Stay to check that it worked.';

type Save = SaveDetails & {
  /** How many requests are running. */
  running: number;
  /** Whether the component that saves is still on the page. Its requests go on without it. */
  isShown: boolean;
};

const saves = new Set<Save>();
const listeners = new Set<() => void>();

function tell() {
  for (const listen of [...listeners]) listen();
}

function subscribeToSaves(listen: () => void): () => void {
  listeners.add(listen);
  return () => listeners.delete(listen);
}

const isRunning = ({ running, isWaiting }: Save) => running > 0 || isWaiting === true;

/** The running saves that the user would interrupt by leaving. */
export const savesInterruptedBy = (left: SaveScope): Save[] =>
  [...saves].filter(save => {
    const { isShown, belongsTo = 'record' } = save;
    const isInside = isShown && SCOPES.indexOf(belongsTo) <= SCOPES.indexOf(left);
    return isRunning(save) && (isInside || left === 'session');
  });

/** Whether the user would interrupt a running save by leaving. */
export const useIsSaving = (left: SaveScope): boolean =>
  useSyncExternalStore(subscribeToSaves, () => savesInterruptedBy(left).length > 0);

/** Discards refused changes, so that they aren't sent again. Changes that are still waiting are kept. */
export function discardRefusedSaves(): void {
  for (const save of saves) save.giveUp?.();
}

async function follow<Result>(save: Save, work: Promise<Result>): Promise<Result> {
  saves.add(save);
  save.running++;
  tell();
  try {
    return await work;
  } finally {
    save.running--;
    if (!save.isShown && !isRunning(save)) saves.delete(save);
    tell();
  }
}

/**
 * Registers what a component saves. Pass each save to the returned function. Only new hooks for saving need this, not the screens
 * that use them.
 */
export function useRegisterSaves(details: SaveDetails): <Result>(work: Promise<Result>) => Promise<Result> {
  const [save] = useState((): Save => ({ running: 0, isShown: true }));
  // This is a layout effect, because `saves` must be up to date before the next click, which may close the record.
  useLayoutEffect(() => {
    const isSame = saves.has(save) && save.isWaiting === details.isWaiting && save.isRefused === details.isRefused;
    saves.add(save);
    Object.assign(save, details, { isShown: true });
    if (!isSame) tell();
  });
  useLayoutEffect(
    () => () => {
      // The record was closed, so a refused save no longer matters. It must not cancel the user's next action, such as opening
      // another record.
      Object.assign(save, { isShown: false, isRefused: false, isWaiting: false });
      follow(save, Promise.resolve(save.hurry?.()));
    },
    [save],
  );
  return useCallback(work => follow(save, work), [save]);
}

/**
 * Waits for the saves that the user would interrupt by leaving `left`, except those in `slow`. Doesn't wait longer than
 * `LONGEST_WAIT_MS`.
 */
export async function waitForSaves(left: SaveScope, slow: readonly Save[] = []): Promise<void> {
  const hasEnded = () => savesInterruptedBy(left).every(save => slow.includes(save));
  const { promise: ended, resolve: end } = Promise.withResolvers<void>();
  // Checks in a new task, because the form has to handle the result of its save first. It may then save something else.
  const stopListening = subscribeToSaves(() => scheduler.postTask(() => hasEnded() && end()));
  const timer = setTimeout(end, LONGEST_WAIT_MS);
  if (hasEnded()) end();
  await ended;
  clearTimeout(timer);
  stopListening();
}

/**
 * Saves everything that is typed, even if an earlier save of it failed, and waits for all saves. If `waitsForSlow` is false, the
 * user has already waited for the running saves and agreed to go on without them.
 */
export async function finishSaves({ waitsForSlow = true } = {}): Promise<void> {
  const slow = waitsForSlow ? [] : savesInterruptedBy('session');
  for (const save of saves) if (save.hurry) follow(save, save.hurry());
  await waitForSaves('session', slow);
}
