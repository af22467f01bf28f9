// The demo lab's own machines, and the outside lab that runs all other tests.
import type { Setup } from '../setup.ts';
import { OUTLAB_VENDOR } from './counter.ts';
import { demoId } from './ids.ts';

/**
 * `runs` lists what is done on the machine: whole departments, and single tests of other departments. These single tests don't run
 * on their own department's machine.
 */
const MACHINES = [
  { name: 'Cell counter, 5-part', runs: ['HAEM'], brand: 'Kaveri', model: 'CC-5' },
  { name: 'Coagulometer', runs: ['COAG'], brand: 'Kaveri', model: 'CL-2' },
  { name: 'Chemistry analyser', runs: ['BIO', 'RA', 'ASO'], brand: 'Nila', model: 'ChemLine 400' },
  { name: 'Immunoassay analyser', runs: ['IMM', 'SERO'], brand: 'Nila', model: 'Lumen 120' },
  { name: 'Urine reader', runs: ['CLP'], brand: 'Aruvi', model: 'U-100' },
  {
    name: 'Microscope and incubator',
    runs: ['MICRO', 'HIST', 'SMEAR', 'MP', 'RETIC', 'STOOL', 'SEMEN'],
    brand: 'Aruvi',
    model: 'M-20',
  },
  {
    name: 'Manual bench',
    runs: ['ESR', 'BGRH', 'RPR', 'WIDAL', 'DENGUE', 'UPT', 'FOB'],
    brand: null,
    model: null,
  },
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
  const machine = [shortCode, departmentCode].map(code => MACHINES.find(({ runs }) => runs.includes(code))).find(Boolean);
  return SENT_OUT.has(shortCode) || !machine ? OUTLAB_SOURCE : demoId('source', machine.name);
}
