import { Button, Dialog, FormFoot } from '@orvane/ui-kit';
import type { EntryCheck } from './entry-check.ts';

type SubmitDialogProps = {
  check: Pick<EntryCheck, 'empty' | 'doubtful'>;
  onSubmit: () => void;
  onClose: () => void;
};

/** Asks before a test is submitted with empty or doubtful values, and lists them. */
export function SubmitDialog({ check: { empty, doubtful }, onSubmit, onClose }: SubmitDialogProps) {
  const oneEmpty = empty.length === 1 && doubtful.length === 0;
  return (
    <Dialog open title="Submit with values empty?" onClose={onClose}>
      <div className="grid gap-4">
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
            {oneEmpty ? 'Submit with it empty' : 'Submit with these as they are'}
          </Button>
          <Button size="sm" onClick={onClose}>
            Go back
          </Button>
        </FormFoot>
      </div>
    </Dialog>
  );
}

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
