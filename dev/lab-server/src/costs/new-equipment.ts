/*
 * Builds a blank equipment record with a new id, over which `save` in equipment.ts lays the sent
 * fields.
 */
import { randomUUID } from 'node:crypto';
import type { Setup } from '../setup.ts';

export const newEquipment = (name: string): Setup['equipment'][number] => ({
  id: randomUUID(),
  name,
  kind: 'machine',
  brand: null,
  model: null,
  serial: null,
  purchasedOn: null,
  purchasePricePaise: null,
  warrantyUntil: null,
  vendorId: null,
  notes: null,
  retired: false,
});
