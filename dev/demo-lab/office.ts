// Creates the demo lab's office data of recent months: costs, letterheads, people and computers. Most changes are sent to the
// server by the application's own code, so the audit log shows who made them.
import { randomUUID } from 'node:crypto';
import type { LetterheadDesign } from '@orvane/contracts';
import { calendarDate, DAY_MS, type Permission } from '@orvane/domain';
import { seededRandom } from '../../src/core/sync/test/random.ts';
import { publishNextVersion } from '../lab-server/src/catalog/master.ts';
import { makeRateAddedEntry } from '../lab-server/src/costs/test-cost.ts';
import { masterTest, toMasterContent } from '../lab-server/src/demo/catalog/master.ts';
import { DEMO_PASSWORD, demoId } from '../lab-server/src/demo/index.ts';
import type { LabServer } from '../lab-server/src/index.ts';
import { type Administrator, type Desk, openDesk } from '../lab-server/test/administrator.ts';
import { writeRecord } from '../lab-server/test/write-record.ts';
import { kayalLogo, signature } from './drawings.ts';
import { TIME_ZONE } from './past-days.ts';
import { type Step, step } from './past-time.ts';

const OUTLAB = 'Sahyadri Reference Laboratory';

const role = (key: string) => demoId('role', key);

/** The computer of the lab's office, and the administrator Anjali, who is logged in there. */
export interface Office {
  desk: Desk;
  session: string;
  anjali: Administrator;
}

export async function openOffice(server: LabServer): Promise<Office> {
  const desk = await openDesk(server, 'Office');
  const session = await desk.login('anjali');
  return { desk, session, anjali: desk.inSession(session) };
}

/** How many days ago the demo lab's office entered its first data, such as staff and equipment. */
export const OFFICE_BEGAN_DAYS_AGO = 150;

export function officeSteps(server: LabServer, { desk, session, anjali }: Office, now: Date): Step[] {
  const daysAgo = (days: number, work: () => Promise<unknown>) => step(now.getTime() - days * DAY_MS, work);
  return [
    daysAgo(OFFICE_BEGAN_DAYS_AGO, async () => {
      await anjali.setLabLogo(kayalLogo());
      await hireStaff(anjali);
      await buyEquipment(anjali);
      await noteCosts(server, anjali, calendarDate(server.company.clock(), TIME_ZONE));
      await signReports(anjali);
    }),
    daysAgo(90, () => openTownLab(desk, session)),
    daysAgo(60, () => drawLetterheads(anjali)),
    daysAgo(35, async () => {
      await changeComputers(server, anjali);
      await anjali.deactivateStaff(await idOf(anjali, 'Prasad Kainady'), 'Moved to another town');
    }),
    daysAgo(12, async () => followMaster(server, anjali, await desk.as('rekha'))),
    daysAgo(2, () => planAhead(anjali, now)),
  ];
}

async function idOf(anjali: Administrator, name: string): Promise<string> {
  const found = (await anjali.listStaff()).find(person => person.name === name);
  if (!found) throw new Error(`Nobody is called ${name}`);
  return found.id;
}

async function hireStaff(anjali: Administrator): Promise<void> {
  const leena = await anjali.createStaff({ name: 'Leena Muhamma', title: 'Lab manager', staffRoleIds: [role('manager')] });
  await anjali.createLogin(leena.id, { username: 'leena', password: DEMO_PASSWORD });
  const divya = await anjali.createStaff({ name: 'Divya Pallippad', title: 'Front desk', staffRoleIds: [role('counter')] });
  await anjali.createLogin(divya.id, { username: 'divya', password: DEMO_PASSWORD });
  // These people have no login, since not everybody uses a computer.
  await anjali.createStaff({ name: 'Prasad Kainady', title: 'Driver', staffRoleIds: [] });
  await anjali.createStaff({ name: 'Bindu Kavalam', title: 'Sample runner', staffRoleIds: [role('collection')] });
}

async function buyEquipment(anjali: Administrator): Promise<void> {
  const vendorId = demoId('vendor', 'Cochin Analyser Care');
  const prices = [64_500_000, 18_200_000, 92_000_000, 78_000_000, 9_800_000, 6_400_000, 1_500_000];
  for (const [place, { id, name, kind }] of (await anjali.listEquipment()).entries()) {
    const purchasePricePaise = prices[place] ?? null;
    await anjali.saveEquipment(id, { name, kind, vendorId, purchasePricePaise });
  }
  const fridge = { name: 'Sample refrigerator', kind: 'tool', brand: 'Aruvi', notes: 'Keep between 2 and 8 °C.' } as const;
  await anjali.createEquipment({ ...fridge, purchasedOn: '2025-02-11', purchasePricePaise: 4_800_000 });
  const counter = { name: 'Cell counter, 3-part', kind: 'machine', brand: 'Kaveri', model: 'CC-3' } as const;
  const { id } = await anjali.createEquipment({ ...counter, purchasedOn: '2017-08-21' });
  await anjali.saveEquipment(id, { ...counter, retired: true, notes: 'Replaced by the 5-part counter.' });
}

/** Tests without a cost, so that the demo also shows how a missing cost looks. */
const WITHOUT_COST = new Set(['FNAC', 'PAP', 'SEMEN', 'SMEAR']);
/** What the outside lab charges for each test, in rupees. */
const OUTLAB_RUPEES = {
  VITD: 620,
  B12: 410,
  HPE: 540,
  BCS: 1450,
  CORT: 390,
  PRL: 260,
  FERR: 270,
  HBA1C: 240,
  TFT: 250,
  CBC: 140,
};

async function noteCosts({ lab }: LabServer, anjali: Administrator, fromDay: string): Promise<void> {
  const rows = Object.entries(OUTLAB_RUPEES).map(([shortCode, rupees]) => ({
    shortCode,
    outlab: OUTLAB,
    costPaise: rupees * 100,
    fromDay,
  }));
  await anjali.applyRates({ rows });
  const random = seededRandom(5);
  const { sources = [] } = await anjali.getReportSetup();
  const ownSources = new Set(sources.filter(({ kind }) => kind === 'in-house').map(({ id }) => id));
  const ownRates = (await anjali.listCatalogTests()).flatMap(({ id: testId, pricePaise, content, defaultSourceId: sourceId }) => {
    if (!ownSources.has(sourceId) || WITHOUT_COST.has(content.shortCode)) return [];
    const costPaise = Math.round((pricePaise * (0.2 + 0.25 * random())) / 100) * 100;
    return [{ id: randomUUID(), testId, sourceId, costPaise, fromDay, note: null }];
  });
  // Adds the lab's own costs directly to the server's data. No request adds many of them at once, and one request for each would
  // delay the first start.
  const entries = ownRates.map(rate => lab.entry(makeRateAddedEntry(rate)));
  lab.change({ testSourceRates: [...lab.setup.testSourceRates, ...ownRates] }, entries);
}

async function signReports(anjali: Administrator): Promise<void> {
  await anjali.updatePatientInvoiceReportSignatory(demoId('signatory', 'rekha'), { signature: signature(5, 2) });
  await anjali.updatePatientInvoiceReportSignatory(demoId('signatory', 'tobin'), { signature: signature(7, -3) });
}

/** Adds a second, small lab to the demo company. */
async function openTownLab(desk: Desk, session: string): Promise<void> {
  const there = desk.inSession(session);
  const goTo = (labId: string) => desk.ask(session, 'POST', '/auth/lab', { labId });
  const { labs } = await there.getCompany();
  const { id: labId, name: labName } = await there.createLab('Kayal Diagnostics, Town');
  await goTo(labId);
  const labDetails = {
    labName,
    addressLines: ['Mullakkal Road', 'Alappuzha, Kerala 688011'],
    phone: '0477 555 0160',
    email: 'town@kayal.example',
    registrationNumber: 'KL-DEMO-0043',
  };
  await there.saveSettings({ offlineDays: 7, lockMinutes: 10, labDetails });
  const permissions: Permission[] = ['patients.read', 'patients.write', 'patient-invoices.manage', 'patient-payments.manage'];
  const { id: counter } = await there.createRole({ name: 'Front desk', permissions });
  await there.addStaffToLab({ username: 'suresh', staffRoleIds: [counter] });
  for (const { id, suggestedPricePaise } of await there.searchMaster('')) {
    await there.enable({ masterCatalogTestId: id, pricePaise: suggestedPricePaise ?? 0 });
  }
  await goTo(labs[0]?.id ?? '');
}

async function drawLetterheads(anjali: Administrator): Promise<void> {
  const { useLetterhead: putInUse } = anjali;
  const band = await anjali.newLetterhead({ name: 'Teal band', from: { template: 'band' } });
  await putInUse(band.id);
  const background = { ...band.document.background, page: 'watermark', repeatAtFooter: true } as const;
  await anjali.saveLetterheadDraft(band.id, { ...band.document, background });
  await putInUse(band.id);
  await anjali.setLetterheadUses({ reports: band.id, invoices: band.id });

  const centred = await anjali.newLetterhead({ name: 'Monsoon', from: { template: 'centre' } });
  const monsoon: LetterheadDesign = {
    ...centred.document,
    background: { ...centred.document.background, shape: 'wave', depth: 28, pattern: 'dots' },
  };
  await anjali.saveLetterheadDraft(centred.id, monsoon);
}

async function changeComputers(server: LabServer, anjali: Administrator): Promise<void> {
  const old = await openDesk(server, 'Old front desk', 'R');
  await anjali.retireLabComputer(old.labComputerId);
  const laptop = await openDesk(server, 'Home collection laptop', 'H');
  // This cash count includes payments that the laptop never sent to the server. So the server calculates a different amount, and
  // raises a flag (a warning about a record).
  const count = { expectedPaise: 120_000, countedPaise: 120_000, reason: null, checkedById: null };
  const labBusinessDay = calendarDate(server.lab.now(), TIME_ZONE);
  const jomon = { labComputerId: laptop.labComputerId, staffId: demoId('staff', 'jomon') };
  writeRecord(server.lab, jomon, 'CashDrawerCounted', { ...count, labBusinessDay });
  await anjali.blockLabComputer(laptop.labComputerId, 'Left in a bus; the police know');
  const bench = await openDesk(server, 'Bench');
  const seenAt = server.lab.now();
  server.lab.see(bench.labComputerId, { appVersion: '0.0.9', appVersionSeenAt: seenAt, lastSyncedAt: seenAt });
  server.lab.set('minAppVersion', '0.1.0');
}

/**
 * Prepares two changes of the master catalog, which the lab can accept on the screen "Tests". One is a newer version of a test
 * that the lab uses. The other is a new test, which the lab can link to its own test with the same code.
 */
async function followMaster(server: LabServer, anjali: Administrator, rekha: Administrator): Promise<void> {
  const kinase = demoId('master-test', 'CK');
  const defaultSource = { equipmentId: demoId('equipment', 'Chemistry analyser') };
  const test = await anjali.enable({ masterCatalogTestId: kinase, pricePaise: 34_000, defaultSource });
  const [parameter] = test.content.parameters;
  for (const { id } of parameter?.rules ?? []) await rekha.verifyRule(id, true);

  const { content, suggestedPricePaise } = await anjali.getCatalogTest(demoId('test', 'CRP'));
  const linked = masterTest(
    'CRP',
    toMasterContent({ ...content, sloMinutes: 120, container: 'Red top, 4 mL' }, suggestedPricePaise ?? 45_000),
  );
  const masterTests = publishNextVersion(server.lab.company.masterTests, kinase, latest => ({
    ...latest,
    sloMinutes: 180,
    aliases: ['CPK', 'CK total'],
    parameters: latest.parameters.map(one => ({ ...one, method: 'UV kinetic', decimals: 1 })),
  }));
  server.lab.change({ masterTests: [...masterTests, linked] });
}

async function planAhead(anjali: Administrator, now: Date): Promise<void> {
  const [year = 0, month = 0] = calendarDate(now, TIME_ZONE).split('-').map(Number);
  const nextMonth = new Date(Date.UTC(year, month, 1)).toISOString().slice(0, 10);
  const vendorId = demoId('vendor', OUTLAB);
  const note = 'New list of the reference laboratory';
  await anjali.addTestSourceRate({ testId: demoId('test', 'VITD'), vendorId, costPaise: 68_000, fromDay: nextMonth, note });
  await anjali.setStaffRoleLimits(role('counter'), { discountLimitBp: 1000, refundLimitPaise: 100_000 });
  const { offlineDays, lockMinutes } = await anjali.getSettings();
  await anjali.saveSettings({ offlineDays, lockMinutes, readiness: { done: ['tax-rate'], dismissed: false } });
}
