import { useEffect, useRef, useState } from 'react';

type Answered<Answer> = {
  /** Null until the answer to this very question is in. */
  answer: Answer | null;
  /** Why it was refused the last time. */
  refusal: unknown;
};

/**
 * The answer to a question that changes while people type it; null asks nothing, and a new `round` asks again. One request
 * runs at a time, and of the questions put meanwhile only the last is asked: or each key would wait for those before it.
 */
export function useAnswer<Answer>(
  question: string | null,
  ask: (question: string) => Promise<Answer>,
  round: number,
): Answered<Answer> {
  // Kept with its question: Enter must never open what an earlier search found.
  const [last, setLast] = useState<Answered<Answer> & { question: string }>();
  const latestAsk = useRef(ask);
  latestAsk.current = ask;
  // The question to ask next; "left" when it was taken back, and null once it is asked.
  const next = useRef<{ question: string } | 'left' | null>(null);
  const isAsking = useRef(false);

  useEffect(() => {
    next.current = question === null ? 'left' : { question };
    askNext();
    return () => {
      next.current = 'left';
    };

    async function askNext() {
      if (isAsking.current) return;
      isAsking.current = true;
      while (next.current !== null && next.current !== 'left') {
        const { question } = next.current;
        next.current = null;
        const answered = await latestAsk.current(question).then(
          answer => ({ answer, refusal: null }),
          (refusal: unknown) => ({ refusal }),
        );
        if (next.current !== null) continue;
        setLast(last => ({ answer: last?.question === question ? last.answer : null, ...answered, question }));
      }
      isAsking.current = false;
    }
  }, [question, round]);

  return last && last.question === question ? last : { answer: null, refusal: null };
}
