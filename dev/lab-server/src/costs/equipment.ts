// The routes for the lab's machines and tools. For each test, the lab can choose which machine or tool runs it.
import { randomUUID } from 'node:crypto';
import { type Equipment, equipmentSchema, type SaveEquipmentRequest, saveEquipmentRequestSchema } from '@orvane/contracts';
import { PERMISSION_SETS, seesTestCosts } from '@orvane/domain';
import { findChangedFields } from '../audit.ts';
import { read } from '../reading.ts';
import { conflict, known } from '../refusal.ts';
import { type Ask, get, noInput, patch, post, type Route } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import type { Setup } from '../setup.ts';
import { newEquipment } from './new-equipment.ts';

const { equipmentReaders, equipmentWriters } = PERMISSION_SETS;

export const equipmentRoutes: Route[] = [
  get('/laboratory/equipment', equipmentReaders, noInput, ask => ask.lab.setup.equipment.map(one => line(ask, one))),
  post('/laboratory/equipment', equipmentWriters, saveEquipmentRequestSchema, (ask, sent) => save(ask, null, sent)),
  patch('/laboratory/equipment/:id', equipmentWriters, saveEquipmentRequestSchema, (ask, sent) =>
    save(ask, known(ask.lab.setup.equipment, ask.param('id')), sent),
  ),
];

type Held = Setup['equipment'][number];
type Asking = Pick<Ask, 'lab' | 'permissions' | 'change'>;

/** Returns a piece of equipment. Its purchase price is included only for users who may see costs. */
function line({ lab, permissions }: Asking, equipment: Held): Equipment {
  const { sources, invoicing } = lab.setup;
  const source = sources.find(({ equipmentId }) => equipmentId === equipment.id);
  if (!source) throw new Error(`The equipment ${equipment.id} has no source`);
  return {
    ...equipment,
    sourceId: source.id,
    vendorName: invoicing.vendors?.find(({ id }) => id === equipment.vendorId)?.name ?? null,
    purchasePricePaise: seesTestCosts(permissions) ? equipment.purchasePricePaise : null,
  };
}

function save(ask: Asking, held: Held | null, sent: SaveEquipmentRequest): Equipment {
  const { lab, permissions, change } = ask;
  const { equipment, sources, invoicing } = lab.setup;
  const isTaken = equipment.some(one => one !== held && one.name.toLowerCase() === sent.name.toLowerCase());
  if (isTaken) throw conflict('EQUIPMENT_NAME_TAKEN');
  if (sent.vendorId && !invoicing.vendors?.some(({ id }) => id === sent.vendorId)) throw conflict('VENDOR_NOT_FOUND');

  const { purchasePricePaise, ...rest } = sent;
  // A user who can't see the price can't change or delete it either.
  const price = purchasePricePaise !== undefined && seesTestCosts(permissions) ? { purchasePricePaise } : {};
  const saved: Held = { ...(held ?? newEquipment(sent.name)), ...rest, ...price };
  // Checks the whole record, not only the fields in this request, since a new date may contradict a stored one.
  read(equipmentSchema, { ...saved, sourceId: saved.id, vendorName: null });
  change(
    { action: held ? 'equipment.saved' : 'equipment.created', targetId: saved.id, ...findChangedFields(held, saved) },
    {
      equipment: replaceRow(equipment, saved),
      ...(!held && { sources: [...sources, { id: randomUUID(), equipmentId: saved.id, vendorId: null }] }),
    },
  );
  return line(ask, saved);
}
