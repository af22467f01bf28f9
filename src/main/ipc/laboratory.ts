/*
 * Answers the window's requests about lab work, report setup, letterheads and giving out reports.
 * Rows for daily work call `core.lab` with the user's context, while equipment, setup and
 * letterhead rows call the server with a token. Lists of work invoices pass through
 * `workInvoiceListFor` with the user's permissions before they leave. Reports are built from
 * `core.documents` and given out by the same helpers as invoices, and a handover that is still
 * uncertain waits in `frame.confirmations` until one of the last two rows confirms it.
 */
import {
  approvalModeRequestSchema,
  letterheadImageRequestSchema,
  letterheadPictureRequestSchema,
  letterheadUsesRequestSchema,
  newLetterheadRequestSchema,
  patientInvoiceReportDepartmentSignatoriesRequestSchema,
} from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import type { laboratory } from '@orvane/requests';
import { checkGoAhead, chosenTests, prepareReport, reportOnScreen, reportSetupOrNone } from '../pdf/document-pages.ts';
import { printed, saved, sent } from './giving-documents.ts';
import { createDocumentContext, makeReport, reportGiven, SAMPLE_TITLE, sampleReportPdf } from './made-documents.ts';
import { saveEquipmentSchema } from './payloads/catalog.ts';
import {
  approveSchema,
  changeTestSourceSchema,
  chooseChainSchema,
  collectSchema,
  confirmSchema,
  findPatientInvoiceSchema,
  labTestSchema,
  letterheadChangeSchema,
  letterheadIdSchema,
  letterheadSaveDraftSchema,
  letterheadSpaceSchema,
  letterheadVersionRequestSchema,
  patientHistorySchema,
  patientRecordSchema,
  reportOutSchema,
  reportPrintSchema,
  reportSendSchema,
  reviseSchema,
  runSchema,
  saveResultsSchema,
  sendBackSchema,
  sourceDaySchema,
  submitSchema,
  testReasonSchema,
  workInvoiceListSchema,
  worklistSchema,
} from './payloads/laboratory.ts';
import { noPayload, patientInvoiceOnlySchema } from './payloads/shared.ts';
import { lab, loggedIn, onServer, type Rows } from './row.ts';
import { workInvoiceListFor } from './visible-values.ts';

/**
 * `patientInvoicePrinters` is needed here for the two confirmation rows at the end. They serve
 * invoices as well as reports, because both kinds of document are remembered in the same
 * `confirmations`.
 */
const {
  approvers,
  bench,
  drawerReaders,
  equipmentReaders,
  equipmentWriters,
  patientInvoicePrinters,
  releaseReaders,
  reportPrinters,
  results,
  samples,
  settings,
  sloBreach,
  sourceChangers,
  sourceDayReaders,
  stopOrReopen,
  workInvoiceListReaders,
} = PERMISSION_SETS;

/**
 * Most rows only pass their payload on, so the rules to keep are in the schema, the permission set
 * and the choice of `read` or `write`. Two rows differ slightly: `equipmentSave` creates a new
 * record if the id is undefined, and `labChangeTestSource` adds the user's permissions to the
 * context, because `core.lab` needs them for that step.
 */
export const laboratoryRows: Rows<typeof laboratory> = {
  equipmentList: onServer(noPayload, equipmentReaders, (server, token) => server.listEquipment(token)),
  equipmentSave: onServer(saveEquipmentSchema, equipmentWriters, (server, token, { id, body }) =>
    id === undefined ? server.createEquipment(token, body) : server.saveEquipment(token, id, body),
  ),

  labWorkInvoiceList: lab(
    workInvoiceListSchema,
    workInvoiceListReaders,
    'read',
    async ({ labBusinessDay, patientInvoiceIds }, core, ctx, permissions) => {
      // A missing day is passed on as null, so the choice of day is left to `core.lab`.
      const page = await core.lab.workInvoiceList(ctx, labBusinessDay ?? null, patientInvoiceIds);
      // `lines` must come after the spread, so that the filtered lines replace the original ones.
      // In the reverse order, the window would get lines that weren't adapted to the user's
      // permissions.
      return { ...page, lines: workInvoiceListFor(page.lines, permissions) };
    },
  ),
  labFindPatientInvoice: lab(findPatientInvoiceSchema, workInvoiceListReaders, 'read', ({ query }, core, ctx) =>
    core.lab.findPatientInvoice(ctx, query),
  ),
  labOpenWorkInvoices: lab(noPayload, workInvoiceListReaders, 'read', async (_, core, ctx, permissions) =>
    workInvoiceListFor(await core.lab.openWorkInvoices(ctx), permissions),
  ),
  labPatientHistory: lab(
    patientHistorySchema,
    workInvoiceListReaders,
    'read',
    async ({ patientInvoiceId, offset }, core, ctx, permissions) => {
      // `offset` selects which part of the history is read, so a long history can be fetched in
      // several requests.
      const history = await core.lab.patientHistory(ctx, patientInvoiceId, offset);
      // Only `earlier` is adapted to the permissions. The other fields of the history go to the
      // window as they are, so a new field with work invoices in it would need the same step.
      return { ...history, earlier: workInvoiceListFor(history.earlier, permissions) };
    },
  ),
  labPatientRecord: lab(patientRecordSchema, ['patients.read'], 'read', async ({ patientId, offset }, core, ctx, permissions) => {
    // This history starts from a patient, not from an invoice, and it is tied to the right to read
    // patients instead of `workInvoiceListReaders`.
    const history = await core.lab.patientRecord(ctx, patientId, offset);
    // Users who may read patients don't necessarily have rights in the lab, so the list has to
    // pass through the same filter as in `labPatientHistory`.
    return { ...history, earlier: workInvoiceListFor(history.earlier, permissions) };
  }),
  // Users who count the cash drawer or read its ledger see staff names there, so they may list the staff too.
  labStaff: lab(noPayload, [...samples, ...drawerReaders], 'read', (_, core) => core.lab.staff()),
  labWorklist: lab(worklistSchema, bench, 'read', (filters, core, ctx) => core.lab.worklist(ctx, filters)),
  labRun: lab(runSchema, bench, 'read', ({ testId }, core, ctx) => core.lab.run(ctx, testId)),
  labSourceDay: lab(sourceDaySchema, sourceDayReaders, 'read', ({ day }, core, ctx) => core.lab.sourceDay(ctx, day ?? null)),
  labApprovalMode: lab(
    noPayload,
    releaseReaders,
    'read',
    async (_, core) => (await core.documents.reportSetup())?.approvalMode ?? null,
  ),

  labTest: lab(labTestSchema, bench, 'read', ({ labTestId }, core, ctx) => core.lab.test(ctx, labTestId)),
  labCollect: lab(collectSchema, samples, 'write', (collected, core, ctx) => core.lab.collect(ctx, collected)),
  labReject: lab(testReasonSchema, samples, 'write', (rejected, core, ctx) => core.lab.reject(ctx, rejected)),
  labUndoCollection: lab(labTestSchema, samples, 'write', (test, core, ctx) => core.lab.undoCollection(ctx, test)),
  labClaim: lab(labTestSchema, results, 'write', (test, core, ctx) => core.lab.claim(ctx, test)),
  labSave: lab(saveResultsSchema, results, 'write', (entered, core, ctx) => core.lab.save(ctx, entered)),
  labSubmit: lab(submitSchema, results, 'write', (submitted, core, ctx) => core.lab.submit(ctx, submitted)),
  labApprove: lab(approveSchema, approvers, 'write', (approved, core, ctx) => core.lab.approve(ctx, approved)),
  labSendBack: lab(sendBackSchema, approvers, 'write', (sentBack, core, ctx) => core.lab.sendBack(ctx, sentBack)),
  labRevise: lab(reviseSchema, approvers, 'write', (revision, core, ctx) => core.lab.revise(ctx, revision)),
  labNotDone: lab(testReasonSchema, stopOrReopen, 'write', (stopped, core, ctx) => core.lab.notDone(ctx, stopped)),
  labReopen: lab(testReasonSchema, stopOrReopen, 'write', (reopened, core, ctx) => core.lab.reopen(ctx, reopened)),
  labSloBreachReason: lab(testReasonSchema, sloBreach, 'write', (late, core, ctx) => core.lab.sloBreachReason(ctx, late)),
  labChangeTestSource: lab(changeTestSourceSchema, sourceChangers, 'write', (moved, core, ctx, permissions) =>
    core.lab.changeTestSource({ ...ctx, permissions }, moved),
  ),
  labChooseChain: onServer(chooseChainSchema, approvers, async (server, token, { labTestId, chosenHeadId }) => {
    // The server's answer is awaited but not returned: an error still reaches the window, while
    // success carries no data.
    await server.chooseLabTestChain(token, labTestId, chosenHeadId);
  }),

  reportSetupGet: onServer(noPayload, settings, (server, token) => server.getReportSetup(token)),
  reportSetupSetApprovalMode: onServer(approvalModeRequestSchema, settings, (server, token, { mode }) =>
    server.setApprovalMode(token, mode),
  ),
  reportSetupSetPatientInvoiceReportDepartmentSignatories: onServer(
    patientInvoiceReportDepartmentSignatoriesRequestSchema,
    settings,
    (server, token, { departmentCode, patientInvoiceReportSignatoryIds }) =>
      server.setPatientInvoiceReportDepartmentSignatories(token, departmentCode, patientInvoiceReportSignatoryIds),
  ),
  reportSetupSetLetterheadImage: onServer(letterheadImageRequestSchema, settings, (server, token, { slot, image }) =>
    server.setLetterheadImage(token, slot, image),
  ),
  letterheadsList: onServer(noPayload, settings, (server, token) => server.listLetterheads(token)),
  letterheadsGet: onServer(letterheadIdSchema, settings, (server, token, { id }) => server.getLetterhead(token, id)),
  letterheadsVersion: onServer(letterheadVersionRequestSchema, settings, (server, token, { id, n }) =>
    server.getLetterheadVersion(token, id, n),
  ),
  letterheadsNew: onServer(newLetterheadRequestSchema, settings, (server, token, letterhead) =>
    server.newLetterhead(token, letterhead),
  ),
  letterheadsSaveDraft: onServer(letterheadSaveDraftSchema, settings, (server, token, { id, document }) =>
    server.saveLetterheadDraft(token, id, document),
  ),
  letterheadsUse: onServer(letterheadIdSchema, settings, (server, token, { id }) => server.useLetterhead(token, id)),
  letterheadsChange: onServer(letterheadChangeSchema, settings, (server, token, { id, input }) =>
    server.changeLetterhead(token, id, input),
  ),
  letterheadsSetUses: onServer(letterheadUsesRequestSchema, settings, (server, token, uses) =>
    server.setLetterheadUses(token, uses),
  ),
  letterheadsAddPicture: onServer(letterheadPictureRequestSchema, settings, (server, token, { image }) =>
    server.addLetterheadPicture(token, image),
  ),
  letterheadsPicture: onServer(letterheadIdSchema, settings, (server, token, { id }) => server.letterheadPicture(token, id)),
  letterheadSpaceGet: loggedIn(noPayload, (_, core) => core.documents.letterheadSpace()),
  letterheadSpaceSet: loggedIn(letterheadSpaceSchema, ({ space }, core) => core.documents.setLetterheadSpace(space)),

  reportPrepare: lab(patientInvoiceOnlySchema, reportPrinters, 'read', async ({ patientInvoiceId }, core, ctx) =>
    prepareReport(await core.documents.report(ctx, patientInvoiceId)),
  ),
  reportView: lab(patientInvoiceOnlySchema, reportPrinters, 'read', async ({ patientInvoiceId }, core, ctx) => {
    // The report is read again for each view, so the screen shows the current results and not
    // those from an earlier `reportPrepare`.
    const report = await core.documents.report(ctx, patientInvoiceId);
    // The setup can be null, so it goes through `reportSetupOrNone` before use.
    const setup = reportSetupOrNone(await core.documents.reportSetup());
    // `printedAt` is the moment of viewing, and it is shown in the lab's time zone, not that of
    // the computer. No PDF is made and no handover stored, which is why this row is a `read`.
    return reportOnScreen(report, { setup, printedAt: new Date(), timeZone: ctx.timeZone });
  }),
  reportPrint: lab(reportPrintSchema, reportPrinters, 'write', async ({ handOver, ...outgoing }, core, ctx, _, frame) => {
    // `handOver` has been taken out of the payload above, so `outgoing` holds only what
    // `makeReport` needs to build the document.
    const desk = await createDocumentContext(core, ctx, frame);
    // The report is made before the two cases part, so a copy for the lab goes through the same
    // steps as one for the patient.
    const made = await makeReport(desk, outgoing);
    // If `handOver` is false, the printed report stays in the lab, so it isn't recorded as given to the patient.
    if (handOver === false) return { outcome: await desk.output.print(made.pdf, made.title, desk.leaving) };
    // This is also reached if `handOver` is missing, because only an explicit false counts as
    // staying in the lab. The handover is stored at once if printing surely succeeded, and
    // otherwise after the user confirms it.
    return printed(desk, made);
  }),
  reportSave: lab(reportOutSchema, reportPrinters, 'write', async (outgoing, core, ctx, _, frame) => {
    // The context carries the signal that aborts at logout, so a save dialog that is still open
    // doesn't stay for the next user.
    const desk = await createDocumentContext(core, ctx, frame);
    // A saved file counts as given to the patient in digital form. If the dialog is cancelled, no
    // handover is stored.
    return saved(desk, await makeReport(desk, outgoing));
  }),
  reportWhatsapp: lab(reportSendSchema, reportPrinters, 'write', async ({ phone, ...outgoing }, core, ctx, _, frame) => {
    // `phone` is kept apart from `outgoing` because it concerns the sending and not the content of
    // the report.
    const desk = await createDocumentContext(core, ctx, frame);
    // The number is remembered together with the handover, so the later confirmation refers to the
    // number that was used. Until `whatsappSent` arrives with the `confirmId`, the report doesn't
    // count as given.
    return sent(desk, await makeReport(desk, outgoing), phone);
  }),
  reportHandOver: lab(
    reportOutSchema,
    reportPrinters,
    'write',
    async ({ patientInvoiceId, labTestIds, goAheadReason }, core, ctx) => {
      // No document is made in this row. It stores the handover of a report that is already on
      // paper, for example one printed earlier with `handOver: false`.
      const report = await core.documents.report(ctx, patientInvoiceId);
      // The chosen tests and the reason for going ahead are checked against the report as it is
      // now. If either check throws, the request ends before anything is stored.
      const given = reportGiven(patientInvoiceId, chosenTests(report, labTestIds), checkGoAhead(report, goAheadReason));
      // This is stored without a `confirmId`, because the request itself is the user's statement
      // that the patient has the report.
      await core.documents.handOver(ctx, { ...given, how: 'printed' });
    },
  ),
  reportPrintSample: lab(noPayload, settings, 'write', async (_, core, ctx, __, frame) => {
    // The sample needs the right to settings, not the right to print reports, since it belongs to
    // setting up the letterhead.
    const desk = await createDocumentContext(core, ctx, frame);
    // The sample goes straight to `output.print` and not through `printed`, because it belongs to
    // no patient. So no handover is stored and the user isn't asked to confirm one, whatever the
    // outcome is.
    return { outcome: await desk.output.print(await sampleReportPdf(desk), SAMPLE_TITLE, desk.leaving) };
  }),
  whatsappSent: lab(confirmSchema, patientInvoicePrinters, 'write', ({ confirmId }, core, ctx, permissions, frame) =>
    frame.confirmations.confirm({ how: 'whatsapp', confirmId, actorId: ctx.actorId, permissions }, given =>
      core.documents.handOver(ctx, { ...given, how: 'digital' }),
    ),
  ),
  printConfirmed: lab(confirmSchema, patientInvoicePrinters, 'write', ({ confirmId }, core, ctx, permissions, frame) =>
    frame.confirmations.confirm({ how: 'printed', confirmId, actorId: ctx.actorId, permissions }, given =>
      core.documents.handOver(ctx, { ...given, how: 'printed' }),
    ),
  ),
};
