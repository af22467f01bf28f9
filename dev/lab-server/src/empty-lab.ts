// The setup of a new lab: its name and the few entries that users need to start work, such as cash as a payment mode.
import { randomUUID } from 'node:crypto';
import { DEFAULT_TIME_ZONE } from '@orvane/contracts';
import { CASH_MODE } from '@orvane/domain';
import { newEquipment } from './costs/new-equipment.ts';
import type { Setup } from './setup.ts';

export function emptyLab(lab: Setup['lab']): Setup {
  const machine = newEquipment('Machine 1');
  const vendors = randomUUID();
  const vendorCategory = (key: string, name: string) => ({
    id: randomUUID(),
    name,
    key,
    voucherEntryCategoryId: vendors,
    retired: false,
  });
  return {
    lab,
    settings: {
      offlineDays: 7,
      lockMinutes: 5,
      labDetails: null,
      letterheadOptions: null,
      logo: null,
      timeZone: DEFAULT_TIME_ZONE,
      sloAtRiskPercent: 80,
      keepMonths: 6,
      readiness: { done: [], dismissed: false },
    },
    features: [],
    minAppVersion: null,
    roles: [],
    computers: [],
    activationCodes: [],

    tests: [],
    packages: [],
    dismissedReviews: [],
    equipment: [machine],
    sources: [{ id: randomUUID(), equipmentId: machine.id, vendorId: null }],
    testSourceRates: [],

    invoicing: {
      taxRateBp: 0,
      patientInvoiceChannels: [{ id: randomUUID(), name: 'Walk-in', builtIn: true, hidden: false, serviceChargePaise: null }],
      clients: [],
      rates: [],
      patientInvoiceDoctors: [],
      tags: [],
      // Cash is the only payment mode of a new lab. Without it, users couldn't record payments or count the cash drawer.
      paymentModes: [{ code: CASH_MODE, name: 'Cash', hidden: false }],
      patientInvoiceDiscountReasons: [],
      voucherEntryCategories: [
        { id: vendors, kind: 'expense', name: 'Vendors', key: 'vendors', retired: false },
        { id: randomUUID(), kind: 'expense', name: 'Other', key: null, retired: false },
      ],
      vendorCategories: [vendorCategory('outlab', 'Outlab'), vendorCategory('supplier', 'Supplier')],
      vendors: [],
    },
    clientStatements: [],

    approvalMode: 'manual',
    signatories: [],
    departmentSignatories: {},
    letterheads: [],
    letterheadUses: null,
    letterheadImages: { header: null, footer: null },
    pictures: {},
  };
}
