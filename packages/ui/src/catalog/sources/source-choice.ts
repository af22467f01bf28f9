// The values of the field that selects which equipment or outside lab runs a test. A value is "equipment:" or "vendor:", followed
// by an id. It is empty if the user hasn't chosen anything.
import type { SourceRef } from '@orvane/contracts';
import type { SourceKit } from './use-source-kit.ts';
import type { SourceBridge } from './vendors.ts';

/** The choices that open a form for new equipment or a new outside lab. They are never stored as the field's value. */
export const NEW_EQUIPMENT = 'new-equipment';
export const NEW_OUTLAB = 'new-outlab';

const EQUIPMENT = 'equipment:';
const VENDOR = 'vendor:';

export const equipmentChoice = ({ id }: { id: string }): string => EQUIPMENT + id;
export const vendorChoice = ({ id }: { id: string }): string => VENDOR + id;
export const isVendorChoice = (choice: string): boolean => choice.startsWith(VENDOR);

type ChosenRef = Extract<SourceRef, { equipmentId: string } | { vendorId: string }>;

export function sourceRefOf(choice: string): ChosenRef | undefined {
  if (choice.startsWith(EQUIPMENT)) return { equipmentId: choice.slice(EQUIPMENT.length) };
  if (choice.startsWith(VENDOR)) return { vendorId: choice.slice(VENDOR.length) };
  return undefined;
}

type Option = { value: string; label: string };

export const sourceOptions = (
  { equipment, outlabs }: SourceKit,
  { saveVendor }: Pick<SourceBridge, 'saveVendor'>,
  lead: readonly Option[] = [],
): Option[] => [
  ...lead,
  ...equipment.filter(({ retired }) => !retired).map(piece => ({ value: equipmentChoice(piece), label: piece.name })),
  ...outlabs.map(outlab => ({ value: vendorChoice(outlab), label: outlab.name })),
  { value: NEW_EQUIPMENT, label: 'New equipment…' },
  ...(saveVendor ? [{ value: NEW_OUTLAB, label: 'New outlab…' }] : []),
];
