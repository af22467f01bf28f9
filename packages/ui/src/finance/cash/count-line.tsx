// The dialog for counting the cash drawer, either by notes and coins or by a typed total.
import { REASON_MAX } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button, classes, Dialog, FormFoot, Hint, Notice, SECTION_TITLE, SelectField, TextField } from '@orvane/ui-kit';
import { type ComponentProps, type KeyboardEvent, useRef, useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useChange } from '../../records/use-change.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { formatRupees } from '../../words/money-text.ts';
import { CASH_PROBLEMS } from './cash-problems.ts';
import {
  banknoteTotalPaise,
  type CountBoxes,
  countedPaise,
  differenceText,
  digits,
  EMPTY_BOXES,
  hasNotesOrCoins,
  keepAmountCharacters,
  NOTES,
  type Note,
  notesTotal,
} from './counted-cash.ts';
import { useStaff } from './staff-names.ts';

/** The CSS selector for the fields that Enter moves through, from top to bottom. */
const WALKED = 'input';

/**
 * The dialog gets the expected amount from outside and doesn't read the drawer itself.
 */
export type CountLineProps = {
  api: Pick<Bridge, 'countCash' | 'staff'>;
  shell: Pick<ShellLink, 'reportDraft'>;
  expectedPaise: number;
  /** The id of the logged-in user, who is preselected under "Checked by". */
  viewerId: string;
  /**
   * Gets the difference from the answer to `countCash`, which may differ from the one shown if
   * cash moved in the meantime.
   */
  onSaved: (differencePaise: number) => void;
  onClose: () => void;
};

/**
 * Keeps the typed texts as state and derives everything else from them on each render: the counted
 * amount, the difference, and whether a reason is needed. The Save button, Enter in the last field
 * and Ctrl+Enter all end in `saveCount`.
 */
export function CountLine({ api, shell, expectedPaise, viewerId, onSaved, onClose }: CountLineProps) {
  const [boxes, setBoxes] = useState(EMPTY_BOXES);
  const [reason, setReason] = useState('');
  // Null means that the user hasn't chosen, so the logged-in user applies. An empty string is the
  // choice "Nobody", which `??` below leaves in place.
  const [chosenChecker, setChosenChecker] = useState<string | null>(null);
  const staff = useStaff(api);
  const { run, busy, problem, setProblem } = useChange(() => {}, CASH_PROBLEMS);
  const form = useRef<HTMLFormElement>(null);
  const total = useRef<HTMLInputElement>(null);
  const save = useRef<HTMLButtonElement>(null);

  const counted = countedPaise(boxes);
  // Null means there is no valid count, while 0 is a real one: an empty drawer that should hold
  // ₹1,050 gives −105,000.
  const differencePaise = counted === null ? null : counted - expectedPaise;
  // Being over needs a reason just as being short does. If the amounts come to match, the reason
  // box disappears but its text is kept for the next difference.
  const asksReason = differencePaise !== null && differencePaise !== 0;
  // Ids are compared without regard to case, but the id from the staff list is used, since it has
  // to equal an option's value. Until the list is loaded, this is empty and nobody is preselected.
  const viewer = staff.find(({ id }) => id.toLowerCase() === viewerId.toLowerCase())?.id ?? '';
  const checker = chosenChecker ?? viewer;
  // Choosing a checker alone doesn't count as unsaved work. Typed amounts or a reason do.
  useDraft(shell.reportDraft, hasNotesOrCoins(boxes) || boxes.total !== '' || reason !== '');

  // Read from the form on every use, because the reason box comes and goes. The last input is the
  // reason if one is asked for, or else the total. The "Checked by" list is not an input and is
  // skipped.
  const fieldsInOrder = () => [...(form.current?.querySelectorAll<HTMLInputElement>(WALKED) ?? [])];

  function saveCount() {
    // Ctrl+Enter gets here without the Save button, so the button's busy state alone wouldn't stop
    // a second count.
    if (busy) return;
    if (counted === null) return setProblem(CASH_PROBLEMS.INVALID_AMOUNT);
    // A reason of spaces counts as empty, since it is sent trimmed.
    if (asksReason && reason.trim() === '') {
      fieldsInOrder().at(-1)?.focus();
      return setProblem(CASH_PROBLEMS.REASON_REQUIRED);
    }
    run(async () => {
      const answer = await api.countCash({
        countedPaise: counted,
        reason: asksReason ? reason.trim() : null,
        checkedById: checker === '' ? null : checker,
      });
      // Reached only once `countCash` has succeeded, so after a refusal the dialog keeps what was
      // typed.
      onSaved(answer.differencePaise);
    });
  }

  // Handles Enter for the whole form, since key events from the fields bubble up to it. Plain
  // Enter moves down, and with Ctrl or Cmd it saves from anywhere.
  function takeEnter(event: KeyboardEvent<HTMLFormElement>) {
    // While an input method is composing text, Enter only confirms the word and must not move the
    // focus.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    const at = event.target;
    const saves = event.ctrlKey || event.metaKey;
    // Enter on a button keeps its usual effect, so Save submits the form and Cancel closes the
    // dialog.
    if (at instanceof HTMLButtonElement && !saves) return;
    // Without this, the browser would submit the form on Enter in any text box, and the count
    // would be saved after the first note.
    event.preventDefault();
    if (saves) return saveCount();
    if (event.shiftKey || event.altKey) return;
    const fields = fieldsInOrder();
    if (at instanceof HTMLInputElement) {
      // Skips the total if banknotes or coins are filled in, since the total is calculated from them.
      const next = fields.slice(fields.indexOf(at) + 1).find(field => field !== total.current || !hasNotesOrCoins(boxes));
      // With no field left, Enter saves from the last input. From the coins with a matching count,
      // the skipped total is the last input, so the focus goes to Save first.
      if (next) next.focus();
      else if (at === fields.at(-1)) saveCount();
      else save.current?.focus();
    }
    // Enter in the "Checked by" list never saves. It moves the focus to the reason if one is needed, or else to the Save button.
    else if (asksReason) fields.at(-1)?.focus();
    else save.current?.focus();
  }

  return (
    <Dialog open title="Count the drawer" width="md" busy={busy} onClose={onClose}>
      <form
        ref={form}
        aria-label="Count the drawer"
        noValidate
        onSubmit={event => {
          // Stops the browser from loading the page anew, which is what submitting a form does by
          // default.
          event.preventDefault();
          saveCount();
        }}
        onKeyDown={takeEnter}
        className="grid gap-4"
      >
        <div className="grid gap-6 sm:grid-cols-2">
          <NoteBoxes boxes={boxes} onChange={setBoxes} />
          <div className="grid content-start gap-3">
            <div>
              <h3 className={classes(SECTION_TITLE, 'flex items-center gap-1.5')}>
                Expected
                <Hint label="Expected">
                  What should be in the drawer now: the last count, plus cash taken in since, minus cash refunded or paid out from
                  the drawer. Only this computer’s drawer is counted.
                </Hint>
              </h3>
              <p className="text-figure font-semibold tabular-nums">{formatRupees(expectedPaise)}</p>
            </div>
            <div>
              <h3 className={classes(SECTION_TITLE, 'mb-1')}>Counted</h3>
              <AmountBox
                ref={total}
                label="Counted amount (₹)"
                placeholder="From the notes, or type it"
                value={hasNotesOrCoins(boxes) ? String(notesTotal(boxes) / 100) : boxes.total}
                onChange={event => setBoxes({ ...EMPTY_BOXES, total: keepAmountCharacters(event.target.value) })}
                className="w-full"
              />
            </div>
            <Difference differencePaise={differencePaise} />
            {staff.length > 0 && (
              <SelectField
                label="Checked by"
                value={checker}
                options={[{ value: '', label: 'Nobody' }, ...staff.map(({ id, name }) => ({ value: id, label: name }))]}
                onChange={setChosenChecker}
              />
            )}
            {asksReason && (
              <TextField
                label="Reason for the difference"
                maxLength={REASON_MAX}
                value={reason}
                onChange={event => setReason(event.target.value)}
              />
            )}
          </div>
        </div>
        {problem && <Notice tone="problem">{problem}</Notice>}
        <FormFoot>
          <Button ref={save} size="sm" type="submit" variant="primary" busy={busy}>
            Save count
          </Button>
          <Button size="sm" disabled={busy} onClick={onClose}>
            Cancel
          </Button>
          <p className="mr-auto text-small text-muted">Enter moves down · Ctrl+Enter saves</p>
        </FormFoot>
      </form>
    </Dialog>
  );
}

/**
 * `onChange` gets the complete new boxes, not just the changed one, so whoever builds them must
 * also clear the other way of counting.
 */
type NoteBoxesProps = { boxes: CountBoxes; onChange: (boxes: CountBoxes) => void };

function NoteBoxes({ boxes, onChange }: NoteBoxesProps) {
  // Clearing the total is essential, because `countedPaise` prefers a typed total and would ignore
  // the notes.
  const setQuantity = (note: Note, text: string) =>
    onChange({ ...boxes, quantities: { ...boxes.quantities, [note]: digits(text) }, total: '' });
  return (
    <div role="group" aria-label="Notes" className="grid grid-cols-[auto_5.5rem_1fr] content-start items-center gap-x-3 gap-y-2">
      <h3 className={classes(SECTION_TITLE, 'col-span-full')}>Notes</h3>
      {NOTES.map(note => {
        // Three ₹100 notes give 30,000 paise, shown as ₹300. A row that adds nothing stays blank.
        const totalPaise = banknoteTotalPaise(note, boxes);
        return (
          <div key={note} className="contents">
            <span className="font-semibold tabular-nums">₹{note}</span>
            <AmountBox
              label={`₹${note} notes`}
              inputMode="numeric"
              data-autofocus={note === NOTES[0] ? '' : undefined}
              value={boxes.quantities[note] ?? ''}
              onChange={event => setQuantity(note, event.target.value)}
            />
            <span className="text-end font-mono text-small tabular-nums">{totalPaise > 0 && formatRupees(totalPaise)}</span>
          </div>
        );
      })}
      <span className="font-semibold">Coins</span>
      <AmountBox
        takesPaiseAlone
        label="Coins (₹)"
        value={boxes.coins}
        onChange={event => onChange({ ...boxes, coins: keepAmountCharacters(event.target.value), total: '' })}
      />
    </div>
  );
}

type AmountBoxProps = ComponentProps<typeof TextField> & {
  /**
   * Whether the user can replace the existing amount by typing one that starts with ".", such as ".50". If false, the "." is
   * ignored.
   */
  takesPaiseAlone?: boolean;
};

/** A text box for amounts. It selects its whole text on focus, so that typing replaces the old amount. */
function AmountBox({ takesPaiseAlone = false, ...props }: AmountBoxProps) {
  // The order of the props matters: a caller can replace `inputMode`, as the note boxes do, but
  // not the handlers that follow the spread.
  return (
    <TextField
      labelStyle="hidden"
      inputMode="decimal"
      {...props}
      onFocus={event => event.target.select()}
      onBeforeInput={event => {
        // With "1050" selected the selection starts at 0, so "." is refused unless the box takes
        // paise alone. With the cursor behind "95", a comma is accepted.
        const { value, selectionStart } = event.currentTarget;
        // Ignores characters that the box doesn't accept. Otherwise, typing such a character while the old amount is selected
        // would delete the amount.
        const isSign = /^[.,-]$/.test(event.data) && (takesPaiseAlone || selectionStart !== 0 || value === '');
        // Text that contains a digit passes as a whole, and the `onChange` of each box then
        // removes what doesn't belong.
        if (!/\d/.test(event.data) && !isSign) event.preventDefault();
      }}
      className={classes('text-end tabular-nums', props.className)}
    />
  );
}

/**
 * Null gets an instruction instead of a result. Only a shortage is shown as a warning.
 */
function Difference({ differencePaise }: { differencePaise: number | null }) {
  if (differencePaise === null) return <p className="text-muted">Count the notes, or type the total.</p>;
  return (
    <p role="status" className={classes('font-semibold', differencePaise < 0 ? 'text-warn' : 'text-ok')}>
      {differencePaise === 0 && '✓ '}
      {differenceText(differencePaise)}
    </p>
  );
}
