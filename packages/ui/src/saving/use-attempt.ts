import { useRef, useState } from 'react';
import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { type SaveDetails, useRegisterSaves } from './running-saves.ts';

export type Attempt = ReturnType<typeof useAttempt>;

type Work = () => Promise<unknown>;
type OnRefused = (error: unknown) => void;

/**
 * Sends a request when the user presses a button or submits a form.
 *
 * - Only one request runs at a time. Presses during a request are ignored.
 * - If the request is refused, `problem` is the message to show. `messages` replaces the usual messages of some error codes. It can
 *   also be a function that returns the message for an error.
 * - The request counts as a save: if the user leaves, the program first waits for it. Pass null as `save` if it saves nothing.
 */
export function useAttempt(messages: RefusalWords | ((error: unknown) => string) = {}, save: SaveDetails | null = {}) {
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  // A second press may come before `busy` is rendered. This ref is up to date at once.
  const isRunning = useRef(false);
  const countAsSave = useRegisterSaves({ isRefused: problem !== null, ...save });

  async function send(work: Work, onRefused?: OnRefused): Promise<void> {
    isRunning.current = true;
    setBusy(true);
    setProblem(null);
    try {
      await work();
    } catch (error) {
      setProblem(typeof messages === 'function' ? messages(error) : problemOf(error, messages));
      onRefused?.(error);
    } finally {
      setBusy(false);
      isRunning.current = false;
    }
  }

  /** For buttons, menu items and shortcut keys. `onRefused` is called with the error if the request is refused. */
  async function run(work: Work, onRefused?: OnRefused): Promise<void> {
    if (isRunning.current) return;
    const request = send(work, onRefused);
    await (save ? countAsSave(request) : request);
  }

  /** For forms. `event` is the form's submit event. */
  async function submit(event: { preventDefault: () => void }, work: Work, onRefused?: OnRefused): Promise<void> {
    event.preventDefault();
    await run(work, onRefused);
  }

  return { busy, problem, setProblem, run, submit };
}
