// The lab's machines and tools. Only the server keeps this list; computers request it when needed.
import { z } from 'zod';
import { day, displayNameSchema, letterText, paise, uuid } from '../shared/index.ts';

export const equipmentKind = z.enum(['machine', 'tool']);
export type EquipmentKind = z.infer<typeof equipmentKind>;

interface Warranty {
  purchasedOn?: string | null | undefined;
  warrantyUntil?: string | null | undefined;
}

const warrantyInOrder = ({ purchasedOn, warrantyUntil }: Warranty): boolean =>
  !purchasedOn || !warrantyUntil || warrantyUntil >= purchasedOn;

const warrantyProblem = { path: ['warrantyUntil'], message: 'The warranty may not end before the purchase' };

export const equipmentSchema = z
  .object({
    id: uuid,
    /** The id of this equipment in the list of sources that can run tests. */
    sourceId: uuid,
    name: z.string(),
    kind: equipmentKind,
    brand: z.string().nullable(),
    model: z.string().nullable(),
    serial: z.string().nullable(),
    purchasedOn: day.nullable(),
    purchasePricePaise: paise.nullable(),
    warrantyUntil: day.nullable(),
    vendorId: uuid.nullable(),
    vendorName: z.string().nullable(),
    notes: z.string().nullable(),
    retired: z.boolean(),
  })
  .refine(warrantyInOrder, warrantyProblem);
export type Equipment = z.infer<typeof equipmentSchema>;

/** Fields that are missing from the request keep their stored values. */
export const saveEquipmentRequestSchema = z
  .strictObject({
    name: displayNameSchema,
    kind: equipmentKind,
    brand: letterText(100).nullish(),
    model: letterText(100).nullish(),
    serial: letterText(100).nullish(),
    purchasedOn: day.nullish(),
    purchasePricePaise: paise.nullish(),
    warrantyUntil: day.nullish(),
    vendorId: uuid.nullish(),
    notes: letterText(2000).nullish(),
    retired: z.boolean().optional(),
  })
  .refine(warrantyInOrder, warrantyProblem);
export type SaveEquipmentRequest = z.infer<typeof saveEquipmentRequestSchema>;
