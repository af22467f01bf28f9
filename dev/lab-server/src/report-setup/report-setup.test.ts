/*
 * Tests the setup of reports by sending requests to a running lab server as an administrator. Each
 * test gets a new server built from the demo setup, so tests don't see each other's changes, but
 * the steps within a test build on one another. Most checks read the replies. Some look directly
 * into `server.lab`, to see whether a request raised a revision or left the setup untouched.
 */
import { randomUUID } from 'node:crypto';
import { type Image, LETTERHEAD_LOGO } from '@orvane/contracts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Administrator, openDesk } from '../../test/administrator.ts';
import { demoId, demoSetup } from '../demo/index.ts';
import { type LabServer, startLabServer } from '../index.ts';

let server: LabServer;
let anjali: Administrator;
beforeEach(async () => {
  server = await startLabServer({ file: null, setup: demoSetup });
  anjali = await (await openDesk(server)).as('anjali');
});
afterEach(() => server.close());

/**
 * Nine bytes are enough for the server to accept this as a picture. The tests only store it and
 * compare it, so it needs no real image content.
 */
const PNG: Image = {
  type: 'image/png',
  base64: Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 1]).toString('base64'),
};
/** A picture that is 1 pixel wide and 65,536 pixels high, one more than allowed. */
const ONE_PIXEL_WIDE: Image = { type: 'image/png', base64: 'iVBORw0KGgoAAAANSUhEUgAAAAEAAQAA' };
const REKHA = demoId('signatory', 'rekha');
const TOBIN = demoId('signatory', 'tobin');

test('signatories sign with their names as staff, until they are retired or leave the lab', async () => {
  // The demo lab already has two signatories, so the new one gets `sortOrder` 3.
  const faiz = await anjali.createPatientInvoiceReportSignatory({ staffId: demoId('staff', 'faiz'), signature: PNG });
  expect(faiz).toMatchObject({
    name: 'Faiz Kunnath',
    hasSignature: true,
    signatureType: 'image/png',
    sortOrder: 3,
    retiredAt: null,
  });
  // The department keeps the order in which the ids are sent, so the new signatory comes first
  // despite the higher `sortOrder`.
  const { departments } = await anjali.setPatientInvoiceReportDepartmentSignatories('BIO', [faiz.id, REKHA]);
  // Without an argument this reads the reply above, which doesn't change any more. Later checks
  // must pass a newly fetched list.
  const signingBio = (list = departments) =>
    list.find(({ code }) => code === 'BIO')?.patientInvoiceReportSignatories.map(({ name }) => name);
  expect(signingBio()).toEqual(['Faiz Kunnath', 'Dr Rekha Thenmala']);

  // Only the staff record is renamed. The signatory is expected to show the new name without being
  // changed itself.
  await anjali.updateStaff(demoId('staff', 'rekha'), { name: 'Dr Rekha T' });
  // Retiring is expected to take the signatory out of the department without setting the
  // department's list again.
  await anjali.updatePatientInvoiceReportSignatory(faiz.id, { retired: true, signature: null, qualifications: 'DMLT' });
  const after = await anjali.getReportSetup();
  expect(signingBio(after.departments)).toEqual(['Dr Rekha T']);
  expect(after.patientInvoiceReportSignatories?.map(({ id }) => id)).toEqual([REKHA, TOBIN]);
  // The other signatory of the department is already retired, so deactivating this one leaves
  // nobody to sign.
  await anjali.deactivateStaff(demoId('staff', 'rekha'), 'Gone');
  expect(signingBio((await anjali.getReportSetup()).departments)).toEqual([]);

  // Unlike the report setup, this list keeps retired signatories and those whose staff record is
  // deactivated.
  const listed = await anjali.listPatientInvoiceReportSignatories();
  expect(listed.map(({ name, staffDeactivated, hasSignature }) => [name, staffDeactivated, hasSignature])).toEqual([
    ['Dr Rekha T', true, false],
    ['Dr Tobin Arackal', false, false],
    ['Faiz Kunnath', false, false],
  ]);
  expect(await anjali.listPatientInvoiceReportSignatoryStaff()).toContainEqual({
    id: demoId('staff', 'rekha'),
    name: 'Dr Rekha T',
    active: false,
  });
});

test('a letterhead is designed as a draft, becomes a version, and is printed where it is chosen', async () => {
  const side = await anjali.newLetterhead({ name: 'Side', from: { template: 'side' } });
  expect(side).toMatchObject({
    currentVersion: null,
    hasDraft: true,
    draftSavedBy: 'Anjali Varkala',
    inUse: { reports: false, invoices: false },
  });
  // Turns the draft into version 1. Without a version, choosing this letterhead for reports
  // further down would be refused.
  await anjali.useLetterhead(side.id);
  // The source has no draft any more, so the copy gets the design of its version 1.
  const copy = await anjali.newLetterhead({ name: 'Copy of Side', from: { letterheadId: side.id } });
  const { assetId } = await anjali.addLetterheadPicture(PNG);
  // The new design keeps just this one element and points it at the uploaded picture. The check
  // below also narrows the type, so that `assetId` can be set.
  const [element] = copy.document.elements.filter(({ kind }) => kind === 'picture');
  if (element?.kind !== 'picture') throw new Error('The template has no picture');
  const document = { ...copy.document, elements: [{ ...element, assetId }] };
  await anjali.saveLetterheadDraft(copy.id, document);
  await anjali.useLetterhead(copy.id);
  const { letterheads } = await anjali.setLetterheadUses({ reports: side.id, invoices: copy.id });
  expect(letterheads.map(({ name, inUse }) => [name, inUse.reports, inUse.invoices])).toEqual([
    ['Copy of Side', false, true],
    ['Side', true, false],
  ]);

  // The revision must stay the same when a draft is saved, and rise by exactly 1 when the draft
  // becomes a version, because this letterhead is in use for invoices.
  const before = server.lab.log.revisionOf('reportSetup');
  await anjali.saveLetterheadDraft(copy.id, { ...document, headerHeight: 100 });
  expect(server.lab.log.revisionOf('reportSetup')).toBe(before);
  expect(await anjali.useLetterhead(copy.id)).toMatchObject({
    currentVersion: 2,
    hasDraft: false,
    versions: [{ number: 2 }, { number: 1 }],
  });
  expect((await anjali.getReportSetup()).letterheadDesigns?.invoices.headerHeight).toBe(100);
  expect(server.lab.log.revisionOf('reportSetup')).toBe(before + 1);
  // Version 1 must still have the design from before the header height was changed.
  expect((await anjali.getLetterheadVersion(copy.id, 1)).document).toEqual(document);
  expect(await anjali.letterheadPicture(assetId)).toEqual(PNG);
});

test('reports are released and get their letterhead as the lab has set', async () => {
  expect((await anjali.setApprovalMode('automatic')).approvalMode).toBe('automatic');
  const { headerAssetId } = await anjali.setLetterheadImage('header', PNG);
  expect(headerAssetId).not.toBeNull();
  expect((await anjali.setLetterheadImage('header', null)).headerAssetId).toBeNull();

  const { labDetails, letterheadOptions } = await anjali.getSettings();
  if (!labDetails || !letterheadOptions) throw new Error('The demo lab has no details');
  // Switches off the phone number alone and keeps the other options as they were.
  const show = { ...letterheadOptions.show, phone: false };
  await anjali.saveSettings({ offlineDays: 7, lockMinutes: 15, letterheadOptions: { ...letterheadOptions, show } });
  expect((await anjali.setLabLogo(PNG)).labDetails).toEqual(labDetails);
  // The phone number is empty on the letterhead only. `labDetails` still has all the details, so
  // the option hides the number without deleting it.
  expect(await anjali.getReportSetup()).toMatchObject({
    letterhead: { phone: '', email: labDetails.email },
    labDetails,
    logo: PNG,
  });
});

// The requests are functions because this table is built while the file loads, before `beforeEach`
// has logged anyone in. The JPEG case sends PNG content under the wrong type, which is refused
// because pictures are checked by content.
test.each<[string, () => Promise<unknown>]>([
  ['STAFF_ALREADY_SIGNS', () => anjali.createPatientInvoiceReportSignatory({ staffId: demoId('staff', 'rekha') })],
  ['NOT_FOUND', () => anjali.createPatientInvoiceReportSignatory({ staffId: randomUUID() })],
  ['UNKNOWN_DEPARTMENT', () => anjali.setPatientInvoiceReportDepartmentSignatories('XRAY', [REKHA])],
  ['NOT_FOUND', () => anjali.setPatientInvoiceReportDepartmentSignatories('BIO', [randomUUID()])],
  ['INVALID_REQUEST', () => anjali.setLabLogo({ ...PNG, type: 'image/jpeg' })],
  ['INVALID_REQUEST', () => anjali.setLabLogo(ONE_PIXEL_WIDE)],
  ['NOT_FOUND', () => anjali.letterheadPicture(randomUUID())],
])('%s', async (code, request) => {
  // A copy is taken so that replacing a part of the setup would show up in the comparison. A
  // refused request must change nothing.
  const before = { ...server.lab.setup };
  await expect(request()).rejects.toMatchObject({ code });
  expect({ ...server.lab.setup }).toEqual(before);
});

test('a letterhead without a version cannot be printed, and one in use cannot be hidden', async () => {
  const { id, document } = await anjali.newLetterhead({ name: 'Band', from: { template: 'band' } });
  const uses = { reports: id, invoices: id };
  await expect(anjali.setLetterheadUses(uses)).rejects.toMatchObject({ code: 'NO_VERSION' });
  // Gives each picture element an id under which nothing is stored. Saving such a draft works, and
  // only using it is refused.
  const elements = document.elements.map(one => (one.kind === 'picture' ? { ...one, assetId: randomUUID() } : one));
  await anjali.saveLetterheadDraft(id, { ...document, elements });
  await expect(anjali.useLetterhead(id)).rejects.toMatchObject({ code: 'UNKNOWN_PICTURE' });
  // The template's own picture is the logo, so the original design can be used although no picture
  // was uploaded.
  expect(document.elements.some(one => one.kind === 'picture' && one.assetId === LETTERHEAD_LOGO)).toBe(true);
  await anjali.saveLetterheadDraft(id, document);
  await anjali.useLetterhead(id);
  // The previous call used up the draft.
  await expect(anjali.useLetterhead(id)).rejects.toMatchObject({ code: 'NO_DRAFT' });
  // Hiding works here because both attempts to choose uses were refused or came too early, so the
  // letterhead isn't in use yet.
  await anjali.changeLetterhead(id, { hidden: true });
  await expect(anjali.setLetterheadUses(uses)).rejects.toMatchObject({ code: 'LETTERHEAD_HIDDEN' });
  await anjali.changeLetterhead(id, { hidden: false, name: 'Top band' });
  await anjali.setLetterheadUses(uses);
  await expect(anjali.changeLetterhead(id, { hidden: true })).rejects.toMatchObject({ code: 'LETTERHEAD_IN_USE' });
  expect((await anjali.getLetterhead(id)).name).toBe('Top band');
  // The demo lab starts without letterheads, and each save replaced the same row instead of adding
  // one.
  expect((await anjali.listLetterheads()).letterheads).toHaveLength(1);
});
