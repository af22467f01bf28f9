// What an open invoice, run, revision or report saves, told by what saves it, so that whoever goes on waits for the answer.
import { useLayoutEffect, useState, useSyncExternalStore } from 'react';

export type RecordSave = {
  isRunning: boolean;
  /** It came to nothing, or asks something first. */
  isRefused: boolean;
  /** Says of what has had no answer for long that it goes on: "Still recording the samples." */
  words: string;
  /** Begins at once what would begin after a while. */
  hurry?: () => unknown;
  /** For what would be sent once more as the record closes: the person has chosen to lose it. */
  giveUp?: () => void;
};

/** Of typing that has had no answer. */
export const SAVING_TYPED = 'Still saving what is typed.';
/** For a question about what was under way when it was asked. */
export const ANSWERED = 'The answer has come. Stay to see whether it went through.';

/** `isLate`: the person was told that it still runs, and need not wait for it again. */
type Told = RecordSave & { isLate: boolean };

const saves = new Set<Told>();
const hearers = new Set<() => void>();

/** For what saves in an open record. */
export function useRecordSave({ isRunning, isRefused, words, hurry, giveUp }: RecordSave): void {
  const [save] = useState((): Told => ({ isRunning: false, isRefused: false, words, isLate: false }));
  // Known before the next press, which may lead on.
  useLayoutEffect(() => {
    saves.add(save);
    const isSame = save.isRunning === isRunning && save.isRefused === isRefused;
    Object.assign(save, { isRunning, isRefused, words, hurry, giveUp, isLate: save.isLate && isRunning });
    if (!isSame) tell();
  });
  useLayoutEffect(
    () => () => {
      saves.delete(save);
      // Whoever waited for it may still hold it, and its refusal has gone with the record.
      save.isRefused = false;
      tell();
    },
    [save],
  );
}

function tell() {
  for (const hear of hearers) hear();
}

export function onRecordSaves(hear: () => void): () => void {
  hearers.add(hear);
  return () => hearers.delete(hear);
}

/** What whoever goes on now has to wait for. */
export const awaitedSaves = (): Told[] => [...saves].filter(({ isRunning, isLate }) => isRunning && !isLate);

/** What was refused isn't sent again; what still waits is. */
export function giveUpRefused(): void {
  for (const save of saves) save.giveUp?.();
}

/** Whether closing the window would cut off any, waited for or not. What can be hurried is saved even then. */
export const isCutOffByClosing = (): boolean => [...saves].some(({ isRunning, hurry }) => isRunning && !hurry);

/** What still runs though the person has waited for it long enough, in sentences. */
export const lateSaves = (isTypingSent = false): string[] => [
  ...[...saves].filter(({ isRunning, isLate }) => isRunning && isLate).map(({ words }) => words),
  ...(isTypingSent ? [SAVING_TYPED] : []),
];

/** The same in one text, for what says so: it must not go on saying it of what was refused meanwhile. */
export const useLateSaves = (isTypingSent = false): string =>
  useSyncExternalStore(onRecordSaves, () => lateSaves(isTypingSent).join(' '));
