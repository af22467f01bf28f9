// The form for one expense or income entry.
import type { EntryInput } from '@orvane/application';
import { REASON_MAX } from '@orvane/domain';
import type { HeldInvoicingSetup } from '@orvane/requests';
import {
  Button,
  CheckboxGroup,
  DateStepper,
  Dialog,
  FormFoot,
  Hint,
  INVALID_DATE,
  Notice,
  SelectField,
  submitOnEnter,
  TextField,
} from '@orvane/ui-kit';
import { Fragment, type ReactNode, useRef, useState } from 'react';
import { SuggestField } from '../../look/suggest-field.tsx';
import { useChange } from '../../records/use-change.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { parseRupees, rupeesInput } from '../../words/money-text.ts';
import { NOT_A_DATE } from '../../words/refusal.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';
import { EARLIEST_DAY } from '../report-days.ts';
import {
  containsName,
  findCategoryId,
  findLinkedVendor,
  findMentionedVendors,
  findVendorsByName,
  isNameOfRetiredVendor,
  offeredCategories,
  offeredVendors,
  type PayeeFields,
} from './vendor-link.ts';

const PAYEE_MAX = 120;

/** The key of the built-in category whose entries must name a vendor. */
const VENDORS_KEY = 'vendors';
/**
 * The payment mode that a new entry starts with, if it is offered, and the only one for which the
 * drawer can be ticked.
 */
const CASH = 'cash';

/** The refusals that the user corrects in the box "Paid to". */
const PAYEE_PROBLEMS: readonly string[] = [ENTRY_PROBLEMS.PAYEE_REQUIRED, ENTRY_PROBLEMS.VENDOR_REQUIRED];

/** How many vendors are offered if the payee may mean them. */
const MOST_OFFERED = 3;

const drawerText = (kind: EntryInput['kind']) => (kind === 'income' ? 'Into the drawer' : 'From the drawer');

/**
 * What the user typed or chose, as the boxes hold it. The amount is text until it is saved, and
 * the link to a vendor isn't stored here as such, but worked out from these fields on each render.
 */
interface Fields extends PayeeFields {
  amount: string;
  modeCode: string;
  drawer: boolean;
  note: string;
}

function startingFields(entry: EntryInput | null, setup: HeldInvoicingSetup): Fields {
  // `categoryId` starts empty even for a correction, because it holds only a choice made in this
  // form. `findCategoryId` also gets the old entry. `keptVendorId` has three states: an id links
  // that vendor, null comes from "Unlink" or from an entry without a vendor, and undefined means
  // that nothing was decided, as after typing a payee.
  const payeeFields = { payee: entry?.payee ?? '', categoryId: '', unlinkedName: '', keptVendorId: entry?.vendorId };
  if (entry) {
    const { amountPaise, modeCode, drawer, note } = entry;
    return { ...payeeFields, amount: rupeesInput(amountPaise), modeCode, drawer, note: note ?? '' };
  }
  const modes = offeredModes(setup);
  // Prefers cash, then the first offered mode, then an empty code. With the modes `upi` and `cash`
  // the form starts with `cash`, and with `upi` and `card` it starts with `upi`.
  const modeCode = (modes.find(({ code }) => code === CASH) ?? modes[0])?.code ?? '';
  return { ...payeeFields, amount: '', modeCode, drawer: false, note: '' };
}

/**
 * Returns the payment modes for expenses and income. The lab's office also uses some that aren't offered for patients' payments.
 */
const offeredModes = ({ officePaymentModes, paymentModes }: HeldInvoicingSetup) =>
  (officePaymentModes ?? paymentModes).filter(({ hidden }) => !hidden);

export type EntryLineProps = {
  /** The title of the dialog that holds the form. */
  title: string;
  setup: HeldInvoicingSetup;
  isCounter: boolean;
  today: string;
  /** The entry being corrected, or null for a new entry. */
  entry: EntryInput | null;
  /**
   * Held by the caller, not in `Fields`. It can be `INVALID_DATE`, which `refusalOf` turns into a
   * message when the user saves.
   */
  day: string;
  onDay: (day: string) => void;
  suggestions: readonly string[];
  saveLabel: string;
  /** Rejects with an error code if the entry is refused. */
  onSave: (input: EntryInput) => Promise<unknown>;
  onDraft: ReportDraft;
  /**
   * Called when the user cancels or closes the dialog, but not after a save. Whoever passes
   * `onSave` must also take the form away once it succeeds.
   */
  onClose: () => void;
  /** Extra content below the fields. */
  children?: ReactNode;
};

export function EntryLine(props: EntryLineProps) {
  const { title, setup, isCounter, today, entry, day, onDay, suggestions, saveLabel, onSave, onDraft, onClose, children } = props;
  // The starting fields are worked out only on the first render. If `entry` or `setup` changes
  // later, the typed text stays, so showing a different entry needs a new form.
  const [fields, setFields] = useState(() => startingFields(entry, setup));
  const { run, busy, problem, setProblem } = useChange(() => {}, ENTRY_PROBLEMS);
  // Merges into the latest fields, so two changes in one event don't undo each other. A field
  // passed as undefined is overwritten too, which is how typing a payee clears `keptVendorId`.
  const change = (changed: Partial<Fields>) => setFields(now => ({ ...now, ...changed }));

  const categories = offeredCategories(setup);
  const vendors = offeredVendors(setup, entry?.vendorId);
  // The next lines build on each other, so their order matters: the vendor helps to find the
  // category, the category gives the kind, and the kind decides whether the vendor counts. They
  // are worked out on each render rather than stored, so they can't disagree with the fields.
  const linked = findLinkedVendor(fields, entry, vendors);
  const categoryId = findCategoryId(fields, entry, linked, setup);
  // Undefined if the id isn't among the offered categories. The box then shows "Choose a
  // category", and `refusalOf` refuses to save.
  const category = categories.find(({ id }) => id === categoryId);
  // The fallbacks only serve the labels until a category is chosen, because nothing is saved
  // without one. A new entry therefore starts with "Paid to" and not "Received from".
  const kind = category?.kind ?? entry?.kind ?? 'expense';
  const needsVendor = category?.key === VENDORS_KEY;
  // The tick stays in `fields` while the box is hidden. If the user ticks it, changes from cash to
  // another mode and saves, `save` sends false. If the user goes back to cash instead, the tick is
  // there again.
  const offersDrawer = isCounter && fields.modeCode === CASH;
  // Income is never linked to a vendor, even if the payer has a vendor's name. From here on, use
  // `vendor` and not `linked`.
  const vendor = kind === 'income' ? undefined : linked;
  const isSharedName = kind === 'expense' && !vendor && findVendorsByName(fields.payee, vendors).length > 1;
  const isOfRetired = kind === 'expense' && !vendor && isNameOfRetiredVendor(fields.payee, setup, vendors);
  /** The payee when the user last left the box. Vendors are offered only then, because a name is incomplete while it is typed. */
  const [leftPayee, setLeftPayee] = useState('');
  // Typing one more letter makes the two texts differ, which hides the offers until the user
  // leaves the box again. In a correction `leftPayee` starts empty, so an existing payee brings no
  // offers until its box has been left once.
  const isUnlinked = kind === 'expense' && !vendor && !isSharedName && !isOfRetired && leftPayee === fields.payee;
  const mentioned = isUnlinked ? findMentionedVendors(fields, vendors).slice(0, MOST_OFFERED) : [];
  // Only a new entry counts as unsaved typing here, and only once there is text in one of these
  // three boxes. Choosing a category, mode or date alone doesn't count.
  useDraft(onDraft, entry === null && (fields.payee !== '' || fields.amount !== '' || fields.note !== ''));

  // Returns the first problem in the order of the checks, or null if the entry can be sent. It
  // uses the values of the current render, and gets the amount from `save`, which has just parsed
  // it.
  function refusalOf(amountPaise: number | null): string | null {
    if (!category) return ENTRY_PROBLEMS.CATEGORY_NOT_FOUND;
    if (fields.payee.trim() === '') return ENTRY_PROBLEMS.PAYEE_REQUIRED;
    // A typed name isn't enough for this category. It must have led to a linked vendor, so a name
    // shared by several vendors is refused as well.
    if (needsVendor && !vendor) return ENTRY_PROBLEMS.VENDOR_REQUIRED;
    // Refuses text that isn't an amount, which gives null, and also an amount of 0.
    if (!amountPaise) return ENTRY_PROBLEMS.AMOUNT;
    // Must come before the comparisons below, which only make sense for a real date.
    if (day === INVALID_DATE) return NOT_A_DATE;
    // Days are compared as text, which gives the order of dates because year, month and day have
    // fixed widths: "2026-11-09" is greater than "2026-11-08". Today and `EARLIEST_DAY` themselves
    // are accepted.
    if (day > today) return ENTRY_PROBLEMS.FUTURE_DAY;
    return day < EARLIEST_DAY ? ENTRY_PROBLEMS.LONG_AGO : null;
  }

  const payeeBox = useRef<HTMLInputElement>(null);
  function save() {
    // Enter can submit the form again while the first save is still running. Without this line,
    // the same entry could be sent twice.
    if (busy) return;
    const amountPaise = parseRupees(fields.amount);
    const refusal = refusalOf(amountPaise);
    if (refusal) {
      // Puts the cursor where the problem can be corrected. For other refusals the focus stays
      // where it is.
      if (PAYEE_PROBLEMS.includes(refusal)) payeeBox.current?.focus();
      return setProblem(refusal);
    }
    // Sends the derived kind, category, drawer and vendor instead of the raw fields. The 0 for a
    // missing amount only satisfies the type, because `refusalOf` has already refused null. A
    // blank note is sent as null, which `startingFields` turns back into empty text.
    run(() =>
      onSave({
        kind,
        labBusinessDay: day,
        categoryId,
        payee: fields.payee.trim(),
        amountPaise: amountPaise ?? 0,
        modeCode: fields.modeCode,
        drawer: offersDrawer && fields.drawer,
        note: fields.note.trim() || null,
        vendorId: vendor?.id ?? null,
      }),
    );
  }

  return (
    <Dialog open title={title} width="md" busy={busy} onClose={onClose}>
      <form
        noValidate
        className="grid gap-4"
        onKeyDown={submitOnEnter}
        onSubmit={event => {
          // Without this, the browser would submit the form itself and load a page.
          event.preventDefault();
          save();
        }}
      >
        <div className="grid grid-cols-2 items-start gap-x-4 gap-y-3">
          <DateStepper today={today} label="Date" labelStyle="stacked" value={day} max={today} onChange={onDay} />
          <SelectField
            label="Category"
            value={category?.id ?? ''}
            options={[
              { value: '', label: 'Choose a category' },
              ...categories.map(({ id, name, kind }) => ({ value: id, label: kind === 'income' ? `${name} (income)` : name })),
            ]}
            onChange={categoryId => change({ categoryId })}
          />
          <div>
            <SuggestField
              label={kind === 'income' ? 'Received from' : 'Paid to'}
              maxLength={PAYEE_MAX}
              suggestions={suggestions}
              ref={payeeBox}
              data-autofocus=""
              value={fields.payee}
              onChange={payee => change({ payee, keptVendorId: undefined })}
              onBlur={() => setLeftPayee(fields.payee)}
            />
            {isSharedName && (
              <p className="mt-1 text-small text-warn">
                Several vendors have this name, so the entry is linked to none of them. Give them different names under Vendors.
              </p>
            )}
            {needsVendor && !vendor && !isSharedName && !isOfRetired && (
              <p className="mt-1 text-small text-muted">Choose the vendor from the list.</p>
            )}
          </div>
          <TextField
            label="Amount (₹)"
            inputMode="decimal"
            value={fields.amount}
            onChange={event => change({ amount: event.target.value })}
          />
          <SelectField
            label="Paid by"
            value={fields.modeCode}
            options={offeredModes(setup).map(({ code, name }) => ({ value: code, label: name }))}
            onChange={modeCode => change({ modeCode })}
          />
          <TextField
            label="Note (optional)"
            maxLength={REASON_MAX}
            value={fields.note}
            onChange={event => change({ note: event.target.value })}
          />
          {/* Drawn below "Paid by". Tab first reaches the note, which is beside "Paid by". */}
          {offersDrawer && (
            <div className="flex items-center gap-2">
              <CheckboxGroup
                legend="Drawer"
                labelStyle="inline"
                options={[{ value: 'drawer', label: drawerText(kind) }]}
                selected={fields.drawer ? ['drawer'] : []}
                onChange={chosen => change({ drawer: chosen.length > 0 })}
              />
              <Hint label="Drawer">
                Tick this when the cash comes from, or goes into, this computer’s cash drawer. The next cash count will expect it.
                Leave it unticked for bank or other payments.
              </Hint>
            </div>
          )}
        </div>
        {children}
        {problem && <Notice tone="problem">{problem}</Notice>}
        <FormFoot>
          <Button size="sm" type="submit" variant="primary" busy={busy}>
            {saveLabel}
          </Button>
          <Button size="sm" disabled={busy} onClick={onClose}>
            Cancel
          </Button>
          {isOfRetired && (
            <p className="-my-0.5 mr-auto min-w-0 flex-1 text-small text-warn">
              A retired vendor has this name. The entry isn’t linked to them, so their bills stay open. To pay a bill, restore the
              vendor under Vendors.
            </p>
          )}
          {mentioned.length > 0 && (
            <p className="-my-0.5 mr-auto min-w-0 flex-1 text-small wrap-anywhere">
              Not linked to a vendor, so bills stay open. Link to{' '}
              {mentioned.map(({ id, name }, index) => (
                <Fragment key={id}>
                  {index > 0 && 'or '}
                  <Button
                    size="xs"
                    variant="text"
                    className="-my-1.5 -ml-1"
                    onClick={() => {
                      // Keeps what the user typed besides the name, such as the number of a bill. But if several vendors have
                      // this name, it becomes the payee, and the form says why it links none of them.
                      const isClear = containsName(fields.payee, name) && findVendorsByName(name, vendors).length === 1;
                      // If "Malabar Reagents bill 12" names a single vendor, the text stays and
                      // the link is held by id. Otherwise the payee becomes the bare name, and the
                      // link depends on what that name matches.
                      change(isClear ? { keptVendorId: id } : { payee: name, keptVendorId: undefined });
                      // The clicked button disappears, so its focus would be lost.
                      payeeBox.current?.focus();
                    }}
                  >
                    {name}
                  </Button>
                </Fragment>
              ))}
            </p>
          )}
          {vendor && (
            <p className="mr-auto min-w-0 text-small wrap-anywhere text-muted">
              Linked to vendor <strong>{vendor.name}</strong>
              {vendor.retired && ' (retired)'}{' '}
              <Button
                size="xs"
                variant="text"
                onClick={() => change({ unlinkedName: fields.payee, keptVendorId: null, categoryId })}
              >
                Unlink
              </Button>
            </p>
          )}
        </FormFoot>
      </form>
    </Dialog>
  );
}
