/*
 * Saves sample catalogs, setups and staff lists to a test database and checks what the read
 * functions return for them. Several samples don't fit the form that the code reads, to show what
 * is kept, what falls back to a default and what is read as null. The report setup also decides
 * which pictures are still to be downloaded, so those tests save a setup first and then ask for
 * the missing ids. Each test has its own store, but within a test a later save replaces or
 * competes with an earlier one, so the order of the steps matters.
 */
import { type Directory, NO_REPORT_SETUP } from '@orvane/contracts';
import { letterheadTemplate } from '@orvane/templates';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { catalog, id, invoicingSetup, reportSetup } from '../../../packages/application/test/small-lab.ts';
import { openTestStore, type TestStore } from '../db/testing.ts';
import {
  directoryKeepMonths,
  directoryLimits,
  directoryNames,
  directorySloAtRiskPercent,
  directoryStaff,
  directoryTimeZone,
  saveDirectory,
  savedLabFeatures,
} from './directory.ts';
import {
  missingPatientInvoiceReportAssets,
  readPatientInvoiceReportAsset,
  savePatientInvoiceReportAsset,
} from './report-assets.ts';
import {
  counterInvoicingSetup,
  readableReportSetupRevision,
  readLocalCatalog,
  readLocalInvoicingSetup,
  readLocalReportSetup,
  saveCatalog,
  saveInvoicingSetup,
  saveReportSetup,
  storedCatalogRevision,
  storedPatientInvoiceReportSetupRevision,
} from './snapshots.ts';

let store: TestStore;
beforeEach(() => {
  store = openTestStore();
});
afterEach(() => store.close());

test('a snapshot keeps fields that this version can’t read, and each unit records the revisions in use', () => {
  const { db, outbox } = store;
  expect(readLocalCatalog(db)).toBeNull();
  saveCatalog(db, { ...catalog, revision: 'c1', novelty: true });
  saveInvoicingSetup(db, { ...invoicingSetup, revision: 12 });
  expect(readLocalCatalog(db)).toEqual({ ...catalog, revision: 'c1' });
  // Looks at the stored JSON itself, because the read function drops the unknown field. SQLite's
  // `->>` returns a JSON `true` as the number 1.
  expect(db.prepare("SELECT body ->> 'novelty' AS novelty FROM catalog_snapshot").get()).toEqual({ novelty: 1 });
  // Revisions are given as text, so the number 12 becomes '12'. Whatever hasn't been saved is
  // null.
  expect(outbox.heldRevisions()).toEqual({ catalog: 'c1', invoicing: '12', reportSetup: null, directory: null });

  saveCatalog(db, { ...catalog, revision: 'c2', tests: [] });
  expect(readLocalCatalog(db)?.tests).toEqual([]);
  // This body lacks the rest of the catalog, so it can't be read, but its revision is still known.
  saveCatalog(db, { revision: 'c3' });
  expect([readLocalCatalog(db), storedCatalogRevision(db)]).toEqual([null, 'c3']);
});

test('a lab with manual approval keeps it even if its stored setup can’t be read, and the setup is fetched again', () => {
  const { db } = store;
  // Text in place of the list of departments makes the whole setup unreadable. The approval mode
  // is still picked out of it: losing `manual` would let a lab that approves by hand go on without
  // it.
  saveReportSetup(db, { ...reportSetup, revision: 'r1', approvalMode: 'manual', departments: 'in a newer form' });
  expect(readLocalReportSetup(db)).toEqual({ ...NO_REPORT_SETUP, approvalMode: 'manual' });
  // The stored revision is 'r1' but the readable one is null. This difference shows that a setup
  // is there which can't be used and has to be fetched again.
  expect([storedPatientInvoiceReportSetupRevision(db), readableReportSetupRevision(db)]).toEqual(['r1', null]);
  // With automatic approval there is nothing to preserve, so the unreadable setup counts as none.
  saveReportSetup(db, { ...reportSetup, revision: 'r2', approvalMode: 'automatic', departments: 'in a newer form' });
  expect(readLocalReportSetup(db)).toBeNull();
});

test('a snapshot is not used if saving it was rolled back', async () => {
  saveCatalog(store.db, { ...catalog, revision: 'c1' });
  const refused = store.queued(() => {
    saveCatalog(store.db, { ...catalog, revision: 'c2', tests: [] });
    // Reading inside the unit of work matters: it sees the new catalog before the rollback. If
    // that result were kept for later reads, the last check would find 'c2' instead of 'c1'.
    expect(readLocalCatalog(store.db)?.tests).toEqual([]);
    throw new Error('disk full');
  });
  await expect(refused).rejects.toThrow('disk full');
  expect(readLocalCatalog(store.db)).toEqual({ ...catalog, revision: 'c1' });
});

test('the counter accepts every payment mode except those excluded from it', () => {
  // Leaves `atCounter` out altogether if it isn't given, so that `upi` stands for a mode whose
  // setup doesn't mention the counter.
  const mode = (code: string, atCounter?: boolean) => ({
    code,
    name: code,
    hidden: false,
    ...(atCounter !== undefined && { atCounter }),
  });
  // Only an explicit `false` excludes a mode, so `bank` goes, and `upi` stays like `cash`.
  saveInvoicingSetup(store.db, { ...invoicingSetup, paymentModes: [mode('cash', true), mode('bank', false), mode('upi')] });
  const held = readLocalInvoicingSetup(store.db);
  expect(held && counterInvoicingSetup(held).paymentModes.map(({ code }) => code)).toEqual(['cash', 'upi']);
});

test('every picture used on documents is listed once for download', () => {
  const { db } = store;
  expect(missingPatientInvoiceReportAssets(db)).toEqual([]);
  const signatory = (n: number, picture: number | null) => ({
    id: id(n),
    name: 'Dr Rao',
    qualifications: null,
    signatureAssetId: picture && id(picture),
  });
  // Picture 1 is both the header and a signature, and the footer and one signature are null. The
  // list drops the nulls and the repeat, and has the header's picture before the signatures.
  saveReportSetup(db, {
    ...reportSetup,
    headerAssetId: id(1),
    footerAssetId: null,
    departments: [{ code: 'BIO', patientInvoiceReportSignatories: [signatory(11, 2), signatory(12, null), signatory(13, 1)] }],
  });
  expect(missingPatientInvoiceReportAssets(db)).toEqual([id(1), id(2)]);

  const band = letterheadTemplate('band');
  const own = band.elements.map(element => (element.kind === 'picture' ? { ...element, assetId: id(3) } : element));
  // The new setup replaces the old one, so pictures 1 and 2 are no longer asked for. The unchanged
  // template adds nothing to the list; only the picture put into the invoice design does.
  saveReportSetup(db, {
    ...reportSetup,
    departments: [],
    letterheadDesigns: { reports: band, invoices: { ...band, elements: own } },
  });
  expect(missingPatientInvoiceReportAssets(db)).toEqual([id(3)]);
});

test('a stored report picture is never replaced', () => {
  const { db } = store;
  saveReportSetup(db, { ...reportSetup, departments: [], headerAssetId: id(1), footerAssetId: id(2) });
  savePatientInvoiceReportAsset(db, id(1), { contentType: 'image/png', bytes: Uint8Array.of(1) });
  // The second save under the same id is ignored without an error, so the type and the bytes both
  // stay those of the first.
  savePatientInvoiceReportAsset(db, id(1), { contentType: 'image/jpeg', bytes: Uint8Array.of(2) });
  expect(missingPatientInvoiceReportAssets(db)).toEqual([id(2)]);
  // Matching the bytes by index works whichever kind of byte array the database returns.
  expect(readPatientInvoiceReportAsset(db, id(1))).toMatchObject({ contentType: 'image/png', bytes: { 0: 1 } });
  expect(readPatientInvoiceReportAsset(db, id(2))).toBeNull();
});

describe('the staff list', () => {
  // The id equals the name, so the tests can look people up by name. No limits are set unless a
  // test gives them.
  const person = (name: string, more: Partial<Directory['staff'][number]> = {}) => ({
    id: name,
    name,
    deactivatedAt: null,
    permissions: [],
    ...more,
  });
  const settings = { offlineDays: 7, lockMinutes: 5 };

  test('has the staff who work here now, with their discount and refund limits', () => {
    const { db } = store;
    const staff = [
      person('carl', { refundLimitPaise: null, discountLimitBp: 500 }),
      person('Bela'),
      person('anna'),
      person('Gone', { deactivatedAt: '2026-01-01T00:00:00Z' }),
    ];
    saveDirectory(db, { version: '1', staff, settings });
    // The order ignores case: by character codes, 'Bela' would come before 'anna'. Deactivated
    // staff are left out.
    expect(directoryStaff(db).map(({ name }) => name)).toEqual(['anna', 'Bela', 'carl']);
    // Names are also found for deactivated staff, so that their earlier work can still show who
    // did it. A repeated id gives one entry and an unknown id none.
    expect(directoryNames(db, ['Gone', 'anna', 'anna', 'nobody'])).toEqual(
      new Map([
        ['Gone', 'Gone'],
        ['anna', 'anna'],
      ]),
    );
    // A limit of null stays null, while a limit that isn't given is read as 0. For an unknown
    // person the whole result is null.
    expect(directoryLimits(db, 'carl')).toEqual({ discountLimitBp: 500, refundLimitPaise: null });
    expect(directoryLimits(db, 'Bela')).toEqual({ discountLimitBp: 0, refundLimitPaise: 0 });
    expect(directoryLimits(db, 'nobody')).toBeNull();

    // The version is still '1', so nothing of this save is taken over: the three active people
    // remain and the time zone stays unset. Version '2' then replaces the whole list.
    saveDirectory(db, { version: '1', staff: [], settings: { ...settings, timeZone: 'UTC' } });
    expect([directoryStaff(db).length, directoryTimeZone(db)]).toEqual([3, null]);
    saveDirectory(db, { version: '2', staff: [person('anna')], settings });
    expect(directoryStaff(db)).toHaveLength(1);
  });

  // Each case has the settings sent and the values read. A `keepMonths` that is missing, 0 or 2.5
  // is read as 6, but an explicit null stays null. A percentage that isn't whole, such as 80.5,
  // and an unknown time zone are read as null.
  test.each([
    [{}, { months: 6, zone: null, percent: null, features: [] }],
    [
      { keepMonths: null, timeZone: '', sloAtRiskPercent: 80.5 },
      { months: null, zone: null, percent: null, features: [] },
    ],
    [
      { keepMonths: 3, timeZone: 'Asia/Kolkata', sloAtRiskPercent: 75, features: ['clients'] },
      { months: 3, zone: 'Asia/Kolkata', percent: 75, features: ['clients'] },
    ],
    [{ timeZone: 'Asia/Newly-Named' }, { months: 6, zone: null, percent: null, features: [] }],
    [{ keepMonths: 0 }, { months: 6, zone: null, percent: null, features: [] }],
    [{ keepMonths: 2.5 }, { months: 6, zone: null, percent: null, features: [] }],
  ])('reads the settings %j', (sent, read) => {
    const { db } = store;
    // The default of 6 months also holds before any staff list has been saved.
    expect(directoryKeepMonths(db)).toBe(6);
    saveDirectory(db, { version: '1', staff: [], settings: { ...settings, ...sent } });
    expect({
      months: directoryKeepMonths(db),
      zone: directoryTimeZone(db),
      percent: directorySloAtRiskPercent(db),
      features: savedLabFeatures(db),
    }).toEqual(read);
  });
});
