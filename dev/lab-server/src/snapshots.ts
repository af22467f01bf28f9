// The snapshots that computers hold for offline work, made from what the administrators set up.
import type { CatalogSnapshot, Directory, InvoicingSetup, ReportSetup } from '@orvane/contracts';
import type { Lab } from './lab.ts';
import { type LabComputer, limitsOf, permissionsOf } from './setup.ts';

export function directory(lab: Lab): Directory {
  const { offlineDays, lockMinutes, timeZone, sloAtRiskPercent, keepMonths, features } = lab.setup.settings;
  return {
    version: String(lab.revision('staff', 'roles', 'settings')),
    staff: lab.setup.staff.map(person => ({
      id: person.id,
      name: person.name,
      deactivatedAt: person.deactivatedAt,
      permissions: permissionsOf(lab.setup, person),
      ...limitsOf(lab.setup, person),
    })),
    settings: { offlineDays, lockMinutes, timeZone, sloAtRiskPercent, keepMonths, features },
  };
}

export const catalog = (lab: Lab): CatalogSnapshot => ({ revision: String(lab.revision('catalog')), ...lab.setup.catalog });

export const invoicing = (lab: Lab, computer: LabComputer): InvoicingSetup => ({
  revision: lab.revision('invoicing'),
  invoiceCode: computer.invoiceCode,
  ...lab.setup.invoicing,
});

export const reportSetup = (lab: Lab): ReportSetup => ({
  revision: String(lab.revision('reportSetup')),
  ...lab.setup.reportSetup,
});
