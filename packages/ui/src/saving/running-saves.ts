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
  /** The message if the save takes long, such as "Still recording the samples." */
  words?: string;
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

const SAVING_TYPED = 'Still saving what is typed.';
/** Shown if the save ends while the user is being asked whether to leave. */
export const SAVING_ENDED = 'Saving has ended. Stay to check that it worked.';
/** Shown if a form contains unsaved text while a slow save is still running. The save may include this text or not. */
export const MAY_BE_LOST = 'If you go on, anything that isn’t saved yet may be lost.';

type Save = SaveDetails & {
  /** How many requests are running. */
  running: number;
  /** Whether the component that saves is still on the page. Its requests go on without it. */
  isShown: boolean;
  /** Whether the user has typed since the last request began. What they have typed isn't part of the save. */
  isTypedOn: boolean;
  /** True once the user was told that this save takes long. Opening another record, for example, then no longer waits for it. */
  isLate: boolean;
};

const saves = new Set<Save>();
const listeners = new Set<() => void>();

function tell() {
  for (const listen of [...listeners]) listen();
}

function noteTyping({ target }: Event) {
  // The text in a search box is never saved.
  if (target instanceof HTMLInputElement && target.type === 'search') return;
  for (const save of saves) save.isTypedOn = true;
}
// Tests without a browser have no `window`.
globalThis.window?.addEventListener('input', noteTyping, true);

export function subscribeToSaves(listen: () => void): () => void {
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

/** The running saves for which the user has to wait before leaving. Leaves out slow saves that the user was told about. */
export const savesToWaitFor = (left: SaveScope): Save[] => savesInterruptedBy(left).filter(({ isLate }) => !isLate);

/** Returns the messages about saves that are still running after the maximum waiting time. */
export const listLateSaveMessages = (left: SaveScope = 'record'): string[] => [
  ...new Set(savesInterruptedBy(left).flatMap(({ isLate, words = SAVING_TYPED }) => (isLate ? words : []))),
];

/** Returns the messages about slow saves that are still running, as one text. When a save ends, its message disappears. */
export const useLateSaves = (left?: SaveScope): string =>
  useSyncExternalStore(subscribeToSaves, () => listLateSaveMessages(left).join(' '));

/** Discards refused changes, so that they aren't sent again. Changes that are still waiting are kept. */
export function discardRefusedSaves(): void {
  for (const save of saves) save.giveUp?.();
}

async function follow<Result>(save: Save, work: Promise<Result>): Promise<Result> {
  saves.add(save);
  save.running++;
  save.isTypedOn = false;
  tell();
  try {
    return await work;
  } finally {
    save.running--;
    save.isLate &&= isRunning(save);
    if (!save.isShown && !isRunning(save)) saves.delete(save);
    tell();
  }
}

/**
 * Registers what a component saves. Pass each save to the returned function. Only new hooks for saving need this, not the screens
 * that use them.
 */
export function useRegisterSaves(details: SaveDetails): <Result>(work: Promise<Result>) => Promise<Result> {
  const [save] = useState((): Save => ({ running: 0, isShown: true, isTypedOn: false, isLate: false }));
  // This is a layout effect, because `saves` must be up to date before the next click, which may close the record.
  useLayoutEffect(() => {
    const isSame = saves.has(save) && save.isWaiting === details.isWaiting && save.isRefused === details.isRefused;
    saves.add(save);
    Object.assign(save, details, { isShown: true });
    save.isLate &&= isRunning(save);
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
 * Waits for the saves that the user would interrupt by leaving `left`, but not longer than `LONGEST_WAIT_MS`. Slow saves that the
 * user was told about only count if `evenLate` is true.
 */
export async function waitForSaves(left: SaveScope, { evenLate = false } = {}): Promise<void> {
  const hasEnded = () => (evenLate ? savesInterruptedBy : savesToWaitFor)(left).length === 0;
  const { promise: ended, resolve: end } = Promise.withResolvers<void>();
  // Checks in a new task, because the form has to handle the result of its save first. It may then save something else.
  const stopListening = subscribeToSaves(() => scheduler.postTask(() => hasEnded() && end()));
  const timer = setTimeout(end, LONGEST_WAIT_MS);
  if (hasEnded()) end();
  await ended;
  clearTimeout(timer);
  stopListening();
}

/** Saves everything that is typed, even if an earlier save of it failed, and waits for all saves. */
export async function finishSaves(options?: { evenLate: boolean }): Promise<void> {
  for (const save of saves) if (save.hurry) follow(save, save.hurry());
  await waitForSaves('session', options);
}
