/*
 * Shows the buttons, action bars and notices of the UI kit on a page, each group in a named
 * specimen. `Buttons` lays them all out. The specimens that react to a press are components of
 * their own with their own state, so pressing a button in one leaves the others as they are.
 */
import { useState } from 'react';
import {
  ActionMessageArea,
  Button,
  type ButtonVariant,
  IconButton,
  MainActions,
  mainButton,
  Notice,
  sideButton,
  UndoNotice,
} from '../../src/index.ts';
import { Icon } from '../icons.tsx';
import { Reported, Specimen } from '../specimen.tsx';

/**
 * Each name serves as variant, key and label. The type rejects a misspelled name, but a new
 * variant has to be added here by hand to be shown.
 */
const VARIANTS: ButtonVariant[] = ['default', 'primary', 'text', 'soft', 'danger', 'danger-filled', 'nav'];

export function Buttons() {
  // The first specimen has three rows, one for each size, with seven variants and a disabled
  // button. The specimen without main actions passes `false` and `null`, which React draws as
  // nothing, as happens when conditions leave out every action. The undo notices have empty
  // handlers, so pressing them changes nothing here.
  return (
    <>
      <Specimen name="Button variants and sizes" className="grid gap-3">
        {(['md', 'sm', 'xs'] as const).map(size => (
          <div key={size} className="flex flex-wrap gap-2">
            {VARIANTS.map(variant => (
              <Button key={variant} variant={variant} size={size}>
                {variant}
              </Button>
            ))}
            <Button size={size} disabled>
              disabled
            </Button>
          </div>
        ))}
      </Specimen>
      <BusyButton />
      <FormButtons />
      <Specimen name="Main actions in a row" className="grid">
        <MainActions layout="row">
          <Button>Print labels</Button>
          <Button variant="primary">Save results</Button>
        </MainActions>
      </Specimen>
      <Specimen name="Main actions in a column" className="flex h-72 w-64 flex-col rounded-sheet border bg-paper p-3">
        <p className="text-small text-muted">Steps of this invoice</p>
        <MainActions layout="column">
          <Button className={sideButton}>Print</Button>
          <Button className={sideButton}>Send on WhatsApp</Button>
          <Button variant="primary" className={mainButton}>
            Take payment
          </Button>
        </MainActions>
      </Specimen>
      <Specimen name="No main actions" className="flex h-4 flex-col">
        <MainActions layout="column">
          {false}
          {null}
        </MainActions>
      </Specimen>
      <Specimen name="Icon buttons">
        <IconButton icon={<Icon of="edit" />} label="Edit" name="Edit Asha Nair" keys="Ctrl+E" collapse="never" />
        <IconButton icon={<Icon of="remove" />} label="Remove" name="Remove Asha Nair" collapse="always" variant="danger" />
      </Specimen>
      <Specimen name="Notices" className="grid max-w-xl gap-3">
        <Notice>Prices are those of the client’s rate list.</Notice>
        <Notice tone="problem">The amount is more than the balance of ₹1,250.00.</Notice>
        <UndoNotice text="Client deactivated." onUndo={() => {}} onDismiss={() => {}} />
        <UndoNotice text="Vendor retired." busy onUndo={() => {}} onDismiss={() => {}} />
      </Specimen>
      <LongWork />
    </>
  );
}

/** Longer than its pane, with one answer that stands there from the start and one to a press. */
function LongWork() {
  // Nothing sets this back to false, so the answer stays until the page is loaded again.
  const [isRefused, setRefused] = useState(false);
  // The work is taller than the pane, so the button is reached by scrolling, while its answer
  // belongs to the area at the top. `shrink-0` matters: without it the flex column could squeeze
  // the work, and there would be less to scroll.
  return (
    <Specimen name="Answers">
      <section aria-label="Long work" className="scroll-pane flex h-40 w-80 flex-col gap-2 border">
        <ActionMessageArea>{isRefused && <Notice tone="problem">The last step was refused.</Notice>}</ActionMessageArea>
        <div className="h-100 shrink-0">Work</div>
        <Button onClick={() => setRefused(true)}>Last step</Button>
        <div className="h-20 shrink-0">
          <ActionMessageArea>
            <Notice>Nothing was done yet.</Notice>
          </ActionMessageArea>
        </div>
      </section>
    </Specimen>
  );
}

function BusyButton() {
  // Stays true until "Finish" is pressed, so the busy look can be studied for as long as needed.
  // "Send" is busy from the start and has a label for that state.
  const [busy, setBusy] = useState(false);
  return (
    <Specimen name="Busy button">
      <Button variant="primary" busy={busy} onClick={() => setBusy(true)}>
        Save
      </Button>
      <Button onClick={() => setBusy(false)}>Finish</Button>
      <Button busy busyLabel="Sending…">
        Send
      </Button>
    </Specimen>
  );
}

function FormButtons() {
  const [calls, setCalls] = useState<string[]>([]);
  // In HTML, a button without a type submits its form. "Plain" is given none, so the list of calls
  // shows whether pressing it submits.
  return (
    <Specimen name="Buttons in a form">
      <form
        onSubmit={event => {
          // Otherwise the browser would load the page again and the list of calls would be lost.
          event.preventDefault();
          // A new array is needed, since React skips drawing when it gets the same one back.
          setCalls([...calls, 'submitted']);
        }}
        className="flex items-center gap-2"
      >
        <Button>Plain</Button>
        <Button type="submit" variant="primary">
          Submit
        </Button>
        <Reported calls={calls} />
      </form>
    </Specimen>
  );
}
