import { Button, NothingFoundStatus, SECTION_TITLE } from '@orvane/ui-kit';
import { useState } from 'react';
import { useFocusKeepingProps } from '../keys/use-focus-keeping-props.ts';
import { isComposingAtEnd, startNextCode } from '../reading/use-test-code-box.ts';
import { findMatchingActiveTests, type SearchedTest } from './find-matching-active-tests.ts';
import { TestBox } from './test-box.tsx';

/** The maximum number of tests listed under the search box. */
const MATCHES = 12;

type TestSearchFieldProps = {
  label: string;
  /** The tests to choose from. The list may contain deactivated tests, but the field doesn't offer them. */
  tests: readonly SearchedTest[];
  /** The chosen test's id. */
  value: string | null;
  /** Called with the id of the chosen test, or with null when the user wants to choose again. */
  onChange: (id: string | null) => void;
  placeholder?: string;
};

/** A search box for one test, by its code or one of its names. The chosen test replaces the box. */
export function TestSearchField({ label, tests, value, onChange, placeholder = 'Short code or name' }: TestSearchFieldProps) {
  const [typed, setTyped] = useState('');
  /** The text for which Enter found no test. The next typed letter replaces it. */
  const [ended, setEnded] = useState<string | null>(null);
  const chosen = tests.find(({ id }) => id === value);
  // The focus moves from the search box to the chosen test, and back when the user wants to choose again.
  const kept = useFocusKeepingProps(value, 'input, [role=group]');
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
    setTyped(startNextCode(ended, text));
    setEnded(null);
  }
  function choose(test: SearchedTest | undefined) {
    if (!test) return setEnded(typed);
    setTyped('');
    onChange(test.id);
  }
  const matches = findMatchingActiveTests(tests, typed, MATCHES);
  const nothing = typed.trim() !== '' && matches.length === 0 ? 'No test matches.' : '';
  return (
    <div {...kept}>
      <TestBox
        label={label}
        placeholder={placeholder}
        typed={typed}
        onType={type}
        onCompose={event => ended !== null && isComposingAtEnd(event) && type('')}
        matches={matches}
        onPick={choose}
        onEnter={choose}
      />
      {nothing && <p className="mt-1 text-small text-muted">{nothing}</p>}
      <NothingFoundStatus query={typed} text={nothing} />
    </div>
  );
}
