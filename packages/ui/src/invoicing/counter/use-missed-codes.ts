import { useRef, useState } from 'react';

type MissedCode = {
  /** As it stood in the box. */
  typed: string;
  problem: string;
};

/** Codes that found nothing: ordered tests that the invoice lacks, until the person has changed their text. */
export function useMissedCodes() {
  const [codes, setCodes] = useState<readonly MissedCode[]>([]);
  // Also readable before it is drawn again: a save asks as soon as the last code is looked up.
  const latest = useRef(codes);
  function change(next: readonly MissedCode[]) {
    latest.current = next;
    setCodes(next);
  }
  const without = (typed: string) => latest.current.filter(code => code.typed !== typed);
  return {
    codes,
    latest: () => latest.current,
    add: (code: MissedCode) => change([...without(code.typed), code]),
    remove: (typed: string) => change(without(typed)),
  };
}
