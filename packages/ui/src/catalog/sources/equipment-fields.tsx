/*
 * Draws the fields for a machine or tool, without saving anything itself. The values belong to the
 * parent: each field shows one of them and sends its change back through `set` as a patch. The
 * only state kept here is whether the further details are open. A new supplier is typed in a
 * nested group with its own values and its own save action.
 */
import type { Equipment } from '@orvane/contracts';
import { Button, DateStepper, SelectField, TextAreaField, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { type EquipmentTexts, KINDS, NEW_SUPPLIER, NO_SUPPLIER } from './equipment-texts.ts';
import type { VendorChoice } from './vendors.ts';

type SupplierTyping = { name: string; phone: string };

/**
 * Kept apart from the equipment's values, because the supplier is saved on its own, before the
 * equipment can refer to it.
 */
type NewSupplier = {
  typed: SupplierTyping;
  /**
   * Replaces the whole object, unlike the `set` of the equipment fields, which takes a patch.
   * Callers must therefore pass both name and phone.
   */
  set: (typed: SupplierTyping) => void;
  busy: boolean;
  onSave: () => void;
};

type EquipmentFieldsProps = {
  /**
   * Null for new equipment: the name then gets the focus, and the state field is left out.
   */
  piece: Equipment | null;
  values: EquipmentTexts;
  set: (patch: Partial<EquipmentTexts>) => void;
  suppliers: readonly VendorChoice[];
  /**
   * Whether the purchase price is shown.
   */
  seesCosts: boolean;
  /**
   * Whether all fields are shown at first. False if the user adds equipment from within another form, where a name and a kind are
   * enough.
   */
  startsOpen: boolean;
  /** The form for a new supplier, or null if the user can't add one. */
  newSupplier: NewSupplier | null;
};

/**
 * The select works with text, so these two values stand for the boolean `retired`.
 */
const STATES = [
  { value: 'in-use', label: 'In use' },
  { value: 'retired', label: 'Retired' },
];

export function EquipmentFields(props: EquipmentFieldsProps) {
  const { piece, values, set, suppliers, seesCosts, newSupplier } = props;
  // `startsOpen` counts only for the first render. Once open, the details can't be closed again.
  const [isOpen, setOpen] = useState(props.startsOpen);
  // The field name serves as both the key to read and the key of the patch, so a change touches
  // that field alone.
  const text = (field: 'name' | 'brand' | 'model' | 'serial' | 'price', label: string) => (
    <TextField label={label} maxLength={100} value={values[field]} onChange={event => set({ [field]: event.target.value })} />
  );
  const day = (field: 'purchasedOn' | 'warrantyUntil', label: string) => (
    <DateStepper
      today={currentLabDay()}
      label={label}
      labelStyle="stacked"
      value={values[field]}
      onChange={value => set({ [field]: value })}
    />
  );
  // The select returns plain text, so the kind is looked up in `KINDS` to get a typed value; text
  // that isn't found there leaves the kind as it was. The supplier group needs both permission, a
  // `newSupplier` that isn't null, and the choice `NEW_SUPPLIER`.
  return (
    <>
      <div className="grid grid-cols-2 items-start gap-3">
        <TextField
          label="Name"
          maxLength={100}
          autoFocus={piece === null}
          value={values.name}
          onChange={event => set({ name: event.target.value })}
        />
        <SelectField
          label="Kind"
          value={values.kind}
          options={KINDS}
          onChange={value => set({ kind: KINDS.find(kind => kind.value === value)?.value ?? values.kind })}
        />
      </div>
      {!isOpen && (
        <Button size="sm" className="justify-self-start" onClick={() => setOpen(true)}>
          More details
        </Button>
      )}
      {isOpen && (
        <div role="group" aria-label="More details" className="-mt-1 grid grid-cols-2 items-start gap-3">
          {text('brand', 'Brand')}
          {text('model', 'Model')}
          {text('serial', 'Serial')}
          <div className="col-span-2 flex flex-wrap items-start gap-3">
            {day('purchasedOn', 'Purchased on')}
            {seesCosts && (
              <TextField
                label="Purchase price (₹)"
                inputMode="decimal"
                className="w-40"
                value={values.price}
                onChange={event => set({ price: event.target.value })}
              />
            )}
            {day('warrantyUntil', 'Warranty until')}
          </div>
          <SelectField
            label="Supplier"
            value={values.vendorId}
            options={supplierOptions(piece, suppliers, newSupplier !== null)}
            onChange={vendorId => set({ vendorId })}
          />
          {newSupplier && values.vendorId === NEW_SUPPLIER && <NewSupplierFields {...newSupplier} />}
          <TextAreaField
            label="Notes"
            maxLength={2000}
            className="col-span-2"
            value={values.notes}
            onChange={event => set({ notes: event.target.value })}
          />
          {piece && (
            <SelectField
              label="State"
              value={values.retired ? 'retired' : 'in-use'}
              options={STATES}
              onChange={value => set({ retired: value === 'retired' })}
            />
          )}
        </div>
      )}
    </>
  );
}

/**
 * A group and not a form, because these fields sit inside the equipment form and HTML doesn't
 * allow nested forms. Each change copies `typed` first; otherwise typing a phone number would drop
 * the name.
 */
function NewSupplierFields({ typed, set, busy, onSave }: NewSupplier) {
  return (
    <div
      role="group"
      aria-label="New supplier"
      className="col-span-2 grid grid-cols-2 items-start gap-3 rounded-sheet border p-3"
    >
      <TextField
        label="Supplier name"
        maxLength={120}
        value={typed.name}
        onChange={event => set({ ...typed, name: event.target.value })}
      />
      <TextField
        label="Supplier phone"
        maxLength={50}
        value={typed.phone}
        onChange={event => set({ ...typed, phone: event.target.value })}
      />
      <Button size="sm" disabled={busy} onClick={onSave} className="justify-self-start">
        Save supplier
      </Button>
    </div>
  );
}

/**
 * The choices for the supplier field. The current supplier is always among them, even if the lab no longer uses this supplier.
 */
export function supplierOptions(piece: Equipment | null, suppliers: readonly VendorChoice[], canMake: boolean) {
  // Undefined for new equipment or a piece without a supplier, and then no extra choice is added.
  const current = piece?.vendorId;
  // Without the current supplier, the select would have no option for its own value. For example,
  // if the piece has supplier C and the list holds A and B, the choices are None, A, B, C and, if
  // `canMake` is true, the one for a new supplier. An empty vendor name also falls back to the
  // general label, because `||` is used.
  return [
    { value: NO_SUPPLIER, label: 'None' },
    ...suppliers.map(({ id, name }) => ({ value: id, label: name })),
    ...(current && !suppliers.some(({ id }) => id === current)
      ? [{ value: current, label: piece.vendorName || 'Current supplier' }]
      : []),
    ...(canMake ? [{ value: NEW_SUPPLIER, label: 'New supplier…' }] : []),
  ];
}
