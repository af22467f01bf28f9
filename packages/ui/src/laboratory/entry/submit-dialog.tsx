/*
 * Shows a question before one test is submitted, built from the empty values, the doubtful values
 * and the note about an unchanged test. It decides nothing itself: both buttons only call back.
 */
import { Button, Dialog, FormFoot } from '@orvane/ui-kit';
import type { AskedTest } from './use-submit.ts';

type SubmitDialogProps = {
  testName: string;
  asked: AskedTest;
  /**
   * The dialog doesn't close itself. `TestSection` clears the question first and then sends the
   * test.
   */
  onSubmit: () => void;
  onClose: () => void;
};

/** Asks before a test is submitted, and lists what the user may have missed. */
export function SubmitDialog({ testName, asked: { empty, doubtful, unchanged }, onSubmit, onClose }: SubmitDialogProps) {
  const isOnlyUnchanged = empty.length === 0 && doubtful.length === 0;
  // Chooses between “it” and “these”: one empty value and nothing else gives “Submit with it
  // empty”, while two empty values, or one with a doubtful value, give “Submit with these as they
  // are”.
  const isOnlyOneEmpty = empty.length === 1 && doubtful.length === 0 && !unchanged;
  const submitWords = isOnlyOneEmpty ? 'Submit with it empty' : 'Submit with these as they are';
  return (
    <Dialog open title={isOnlyUnchanged ? 'Submit 1 test?' : 'Submit with values empty?'} onClose={onClose}>
      <div className="grid gap-4">
        {unchanged && (
          // The test is named, because the user may have meant to submit the one above.
          <div className="wrap-anywhere">
            <b>{testName}</b>
            <p className="text-small text-warn">{unchanged}</p>
          </div>
        )}
        {empty.length > 0 && (
          <Listed words="These values are empty. They print blank." values={empty.map(({ param }) => param.name)} />
        )}
        {doubtful.length > 0 && (
          <Listed
            words="These values are far outside the range for this patient. Check them."
            values={doubtful.map(({ param, value }) => `${param.name}: ${value}`)}
          />
        )}
        <FormFoot>
          <Button size="sm" variant="primary" data-autofocus="" onClick={onSubmit}>
            {isOnlyUnchanged ? 'Submit 1 test' : submitWords}
          </Button>
          <Button size="sm" onClick={onClose}>
            Go back
          </Button>
        </FormFoot>
      </div>
    </Dialog>
  );
}

/**
 * Each text is also its React key, so a list needs texts that differ. Callers leave out empty
 * lists.
 */
function Listed({ words, values }: { words: string; values: string[] }) {
  return (
    <div>
      <p>{words}</p>
      <ul className="mt-1 font-semibold">
        {values.map(value => (
          <li key={value}>{value}</li>
        ))}
      </ul>
    </div>
  );
}
