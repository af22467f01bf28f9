import { Button, SECTION_TITLE } from '@orvane/ui-kit';
import { useState } from 'react';
import { useFocusWithin } from '../keys/use-focus-within.ts';
import { composesBehind, typedAfter } from '../reading/use-code-box.ts';
import { matchingTests, type SearchedTest } from './matching-tests.ts';
import { TestBox } from './test-box.tsx';

/** The most that are listed under the box. */
const MATCHES = 12;

type TestSearchFieldProps = {
  label: string;
  /** Those no longer in use are not offered. */
  tests: readonly SearchedTest[];
  /** The chosen test's id. */
  value: string | null;
  /** Given null to look again. */
  onChange: (id: string | null) => void;
  placeholder?: string;
};

/** Chooses one test by its code or any of its names, and then reads as that test. */
export function TestSearchField({ label, tests, value, onChange, placeholder = 'Short code or name' }: TestSearchFieldProps) {
  const [typed, setTyped] = useState('');
  /** What Enter was pressed for in vain: what is typed behind it is the next try. */
  const [ended, setEnded] = useState<string | null>(null);
  const chosen = tests.find(({ id }) => id === value);
  // From the box to the chosen test, where Tab goes on from, and back.
  const kept = useFocusWithin(value, 'input, [role=group]');
  if (chosen)
    return (
      <div {...kept}>
        <div role="group" aria-label={label} tabIndex={-1}>
          <div className={SECTION_TITLE}>{label}</div>
          <div className="flex items-baseline gap-2">
            <span className="font-mono font-semibold">{chosen.shortCode}</span>
            <span className="min-w-0 wrap-anywhere">{chosen.name}</span>
            <Button variant="text" size="xs" onClick={() => onChange(null)}>
              Change
            </Button>
          </div>
        </div>
      </div>
    );

  function type(text: string) {
    setTyped(typedAfter(ended, text));
    setEnded(null);
  }
  function choose(test: SearchedTest | undefined) {
    if (!test) return setEnded(typed);
    setTyped('');
    onChange(test.id);
  }
  const matches = matchingTests(tests, typed, MATCHES);
  return (
    <div {...kept}>
      <TestBox
        label={label}
        placeholder={placeholder}
        typed={typed}
        onType={type}
        onCompose={event => ended !== null && composesBehind(event) && type('')}
        matches={matches}
        onPick={choose}
        onEnter={choose}
      />
      {typed.trim() !== '' && matches.length === 0 && (
        <p role="status" className="mt-1 text-small text-muted">
          No test matches.
        </p>
      )}
    </div>
  );
}
