/*
 * Shows plain dialogs in three widths and a form dialog whose confirmation waits for an answer.
 * Dialogs keeps one nullable width that both opens and sizes its dialog. Payment plays the server
 * with two buttons inside the form: confirming starts a promise, and one of the buttons settles it
 * with a refusal or with null. The outcome then either stays in the dialog as a problem or closes
 * it.
 */
import { useRef, useState } from 'react';
import { Button, Dialog, FormDialog, FormFoot, Hint, SelectField, TextAreaField, TextField } from '../../src/index.ts';
import { Reported, Specimen } from '../specimen.tsx';

export function Dialogs() {
  // Null means closed, so no separate open flag can disagree with the size. While closed, the
  // dialog falls back to 'sm', because its width prop still needs a value.
  const [width, setWidth] = useState<'sm' | 'md' | 'lg' | null>(null);
  return (
    <>
      <Specimen name="Dialogs">
        {(['sm', 'md', 'lg'] as const).map(size => (
          <Button key={size} onClick={() => setWidth(size)}>
            Open {size}
          </Button>
        ))}
        <Dialog open={width !== null} title="Cancel this invoice?" width={width ?? 'sm'} onClose={() => setWidth(null)}>
          <p>
            The invoice stays in the day book, struck through. <Hint label="cancelling">A refund is a step of its own.</Hint>
          </p>
          <div className="mt-5">
            <FormFoot>
              <Button size="sm" data-autofocus="" onClick={() => setWidth(null)}>
                Keep it
              </Button>
              <Button size="sm" variant="danger-filled" onClick={() => setWidth(null)}>
                Cancel invoice
              </Button>
            </FormFoot>
          </div>
        </Dialog>
      </Specimen>
      <Payment />
    </>
  );
}

function Payment() {
  const [open, setOpen] = useState(false);
  const [amount, setAmount] = useState('');
  const [problem, setProblem] = useState<string | null>(null);
  const [calls, setCalls] = useState<string[]>([]);
  // Holds the resolver of the payment in progress, so that the two server buttons can settle it
  // from outside take. It is null until the first confirmation, and the optional calls then do
  // nothing. A ref suits it because changing it needs no render.
  const finish = useRef<(problem: string | null) => void>(null);

  // The state lives in Payment and outlasts the closed dialog, so amount and problem are cleared
  // before each opening; otherwise the last entry and refusal would reappear.
  function begin() {
    setAmount('');
    setProblem(null);
    setOpen(true);
  }
  async function take() {
    setCalls(before => [...before, `took ${amount}`]);
    // The promise stays pending until a server button calls the stored resolver, which lets a
    // person watch the waiting state for as long as they like.
    const refusal = await new Promise<string | null>(resolve => {
      finish.current = resolve;
    });
    // Set in both outcomes: a text shows the refusal, and null wipes the one left by an earlier
    // attempt.
    setProblem(refusal);
    if (refusal === null) setOpen(false);
  }
  // The page's own form around the dialog must never hear of the dialog's.
  return (
    <form
      onSubmit={event => {
        // Without this the browser would submit the form and reload the page, losing the log.
        event.preventDefault();
        setCalls(before => [...before, 'outer form']);
      }}
    >
      <Specimen name="Form dialog">
        <Button onClick={begin}>Take payment</Button>
        <Reported calls={calls} />
        <FormDialog
          open={open}
          title="Take payment"
          confirmLabel="Take payment"
          canConfirm={amount !== ''}
          problem={problem}
          onConfirm={take}
          onCancel={() => {
            setCalls(before => [...before, 'cancelled']);
            setOpen(false);
          }}
        >
          <SelectField label="Mode" value="cash" options={[{ value: 'cash', label: 'Cash' }]} onChange={() => {}} />
          <TextField
            label="Amount"
            value={amount}
            onChange={event => setAmount(event.target.value)}
            inputMode="decimal"
            autoFocus
          />
          <TextAreaField label="Note" />
          <div className="flex gap-2 text-small">
            <button type="button" onClick={() => finish.current?.('The drawer is closed.')} className="text-accent underline">
              Server refuses
            </button>
            <button type="button" onClick={() => finish.current?.(null)} className="text-accent underline">
              Server accepts
            </button>
          </div>
        </FormDialog>
      </Specimen>
    </form>
  );
}
