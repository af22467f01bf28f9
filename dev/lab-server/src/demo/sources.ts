// The demo lab's own machines, and the outside lab that runs all other tests.
import type { Setup } from '../setup.ts';
import { OUTLAB_VENDOR } from './counter.ts';
import { demoId } from './ids.ts';

const MACHINES = [
  { name: 'Cell counter, 5-part', departments: ['HAEM'], brand: 'Kaveri', model: 'CC-5' },
  { name: 'Coagulometer', departments: ['COAG'], brand: 'Kaveri', model: 'CL-2' },
  { name: 'Chemistry analyser', departments: ['BIO'], brand: 'Nila', model: 'ChemLine 400' },
  { name: 'Immunoassay analyser', departments: ['IMM', 'SERO'], brand: 'Nila', model: 'Lumen 120' },
  { name: 'Urine reader', departments: ['CLP'], brand: 'Aruvi', model: 'U-100' },
  { name: 'Microscope and incubator', departments: ['MICRO', 'HIST'], brand: 'Aruvi', model: 'M-20' },
];

/** The short codes of tests that are sent to the outside lab, though their department has a machine. */
const SENT_OUT = new Set(['VITD', 'B12', 'HPE', 'BCS']);

const OUTLAB_SOURCE = demoId('source', OUTLAB_VENDOR.name);

export const demoEquipment: Setup['equipment'] = MACHINES.map(({ name, brand, model }, place) => ({
  id: demoId('equipment', name),
  name,
  kind: 'machine',
  brand,
  model,
  serial: `DEMO-${1001 + place}`,
  purchasedOn: '2024-06-03',
  purchasePricePaise: null,
  warrantyUntil: '2027-06-02',
  vendorId: null,
  notes: null,
  retired: false,
}));

export const demoSources: Setup['sources'] = [
  ...MACHINES.map(({ name }) => ({
    id: demoId('source', name),
    equipmentId: demoId('equipment', name),
    vendorId: null,
  })),
  { id: OUTLAB_SOURCE, equipmentId: null, vendorId: OUTLAB_VENDOR.id },
];

export function defaultSource(departmentCode: string, shortCode: string): string {
  const machine = MACHINES.find(({ departments }) => departments.includes(departmentCode));
  return SENT_OUT.has(shortCode) || !machine ? OUTLAB_SOURCE : demoId('source', machine.name);
}
