// Converts a machine or tool to the texts of its form, and back to the request that saves it.
import type { Equipment, EquipmentKind, SaveEquipmentRequest } from '@orvane/contracts';
import { INVALID_DATE } from '@orvane/ui-kit';
import { parseRupees, rupeesInput } from '../../words/money-text.ts';
import { NOT_A_DATE } from '../../words/refusal.ts';

export const KINDS: readonly { value: EquipmentKind; label: string }[] = [
  { value: 'machine', label: 'Machine' },
  { value: 'tool', label: 'Tool' },
];

/** The values of the choices "None" and "New supplier…", in place of a supplier's id. */
export const NO_SUPPLIER = '';
export const NEW_SUPPLIER = 'new';

export interface EquipmentTexts {
  name: string;
  kind: EquipmentKind;
  brand: string;
  model: string;
  serial: string;
  purchasedOn: string;
  price: string;
  warrantyUntil: string;
  vendorId: string;
  notes: string;
  retired: boolean;
}

export const fieldsOf = (piece: Equipment | null): EquipmentTexts => ({
  name: piece?.name ?? '',
  kind: piece?.kind ?? 'machine',
  brand: piece?.brand ?? '',
  model: piece?.model ?? '',
  serial: piece?.serial ?? '',
  purchasedOn: piece?.purchasedOn ?? '',
  price: piece && piece.purchasePricePaise !== null ? rupeesInput(piece.purchasePricePaise) : '',
  warrantyUntil: piece?.warrantyUntil ?? '',
  vendorId: piece?.vendorId ?? NO_SUPPLIER,
  notes: piece?.notes ?? '',
  retired: piece?.retired ?? false,
});

export const orNull = (text: string): string | null => text.trim() || null;

/**
 * Builds the request that saves the equipment, or returns an error message. If the user may not see costs, the stored price
 * stays.
 */
export function equipmentRequest(
  texts: EquipmentTexts,
  piece: Equipment | null,
  seesCosts: boolean,
): (SaveEquipmentRequest & { id?: string }) | { problem: string } {
  const { kind, purchasedOn, warrantyUntil, vendorId, retired } = texts;
  const name = texts.name.trim();
  if (name === '') return { problem: 'Enter the equipment’s name.' };
  if (vendorId === NEW_SUPPLIER) return { problem: 'Save the new supplier first, or choose another.' };
  const purchasePricePaise = parseRupees(texts.price);
  if (seesCosts && purchasePricePaise === null && texts.price.trim() !== '')
    return { problem: 'The purchase price is in rupees, such as 250000 or 1250.50.' };
  if ([purchasedOn, warrantyUntil].includes(INVALID_DATE)) return { problem: NOT_A_DATE };
  if (purchasedOn && warrantyUntil && warrantyUntil < purchasedOn)
    return { problem: 'The warranty may not end before the purchase.' };
  return {
    ...(piece && { id: piece.id, retired }),
    name,
    kind,
    brand: orNull(texts.brand),
    model: orNull(texts.model),
    serial: orNull(texts.serial),
    purchasedOn: orNull(purchasedOn),
    warrantyUntil: orNull(warrantyUntil),
    vendorId: orNull(vendorId),
    // Notes are stored as one line, so line breaks are replaced by spaces.
    notes: orNull(texts.notes.replace(/\r?\n|\r/g, ' ')),
    ...(seesCosts && { purchasePricePaise }),
  };
}
