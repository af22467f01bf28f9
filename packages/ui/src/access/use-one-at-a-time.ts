import { useRef, useState } from 'react';

type Submission = { preventDefault: () => void };

/** Runs one request of a form at a time, and keeps the words of its refusal. */
export function useOneAtATime(wordsOf: (error: unknown) => string) {
  // The mark itself: a second Enter can come before anything is drawn again. The state only draws it.
  const running = useRef(false);
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);

  /** A press while an earlier request runs does nothing. A key or menu item has no event to stop. */
  async function run(
    event: Submission | undefined,
    work: () => Promise<unknown>,
    onRefused?: (error: unknown) => void,
  ): Promise<void> {
    event?.preventDefault();
    if (running.current) return;
    running.current = true;
    setBusy(true);
    setProblem(null);
    try {
      await work();
    } catch (error) {
      setProblem(wordsOf(error));
      onRefused?.(error);
    } finally {
      running.current = false;
      setBusy(false);
    }
  }

  return { busy, problem, setProblem, run };
}
