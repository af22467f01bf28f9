import type {
  FoundPatientInvoice,
  LabTestRecord,
  LabTestView,
  PatientHistory,
  Revision,
  RunTest,
  SeenTest,
  WorkInvoiceLine,
  WorkInvoicePage,
  WorklistFilters,
  WorklistTest,
} from '@orvane/application';
import type {
  ApprovalMode,
  Equipment,
  Image,
  LetterheadChangeRequest,
  LetterheadDesign,
  LetterheadDetail,
  LetterheadImageRequest,
  LetterheadList,
  LetterheadPicture,
  LetterheadUsesRequest,
  LetterheadVersion,
  NewLetterheadRequest,
  ReportSetup,
  ResultEntry,
  SaveEquipmentRequest,
  SourceDayAnswer,
} from '@orvane/contracts';
import type { LetterheadSpace, ReportView } from '@orvane/templates';
import type { PreparedReport, PrintedDocument, PrintOutcome, SentDocument } from './documents.ts';
import type { Saved } from './files.ts';
import { request, singleArgument, withoutPayload } from './request.ts';

/** A correction of results that were already released: the new results, the remark and the reason. */
export type TypedRevision = Omit<Revision, 'labTestId' | 'results'> & { results: ResultEntry[] };

const testReason = (labTestId: string, reason: string) => ({ labTestId, reason });
const outgoing = (patientInvoiceId: string, labTestIds: string[], goAheadReason: string | null) => ({
  patientInvoiceId,
  labTestIds,
  goAheadReason,
});
/** The payload that confirms that a document was printed or sent. It contains only the `confirmId`. */
const confirmation = ({ confirmId }: { confirmId: string }) => ({ confirmId });

export const laboratory = {
  equipmentList: request('laboratory:listEquipment', withoutPayload).answers<Equipment[]>(),
  equipmentSave: request('laboratory:saveEquipment', singleArgument<SaveEquipmentRequest & { id?: string }>).answers<Equipment>(),

  /** The invoices of a day, or only some of them. A whole busy day takes a second to load. */
  labWorkInvoiceList: request('laboratory:workInvoiceList', (labBusinessDay?: string, patientInvoiceIds?: string[]) => ({
    ...(labBusinessDay !== undefined && { labBusinessDay }),
    ...(patientInvoiceIds && { patientInvoiceIds }),
  })).answers<WorkInvoicePage>(),
  labFindPatientInvoice: request('laboratory:findPatientInvoice', (query: string) => ({ query })).answers<
    FoundPatientInvoice[]
  >(),
  labOpenWorkInvoices: request('laboratory:openWorkInvoices', withoutPayload).answers<WorkInvoiceLine[]>(),
  labPatientHistory: request('laboratory:patientHistory', (patientInvoiceId: string, offset?: number) => ({
    patientInvoiceId,
    offset: offset ?? 0,
  })).answers<PatientHistory>(),
  labPatientRecord: request('laboratory:patientRecord', (patientId: string, offset?: number) => ({
    patientId,
    offset: offset ?? 0,
  })).answers<PatientHistory>(),
  labStaff: request('laboratory:staff', withoutPayload).answers<{ id: string; name: string }[]>(),
  labWorklist: request('laboratory:worklist', singleArgument<WorklistFilters>).answers<WorklistTest[]>(),
  labRun: request('laboratory:run', (testId: string) => ({ testId })).answers<RunTest[]>(),
  labSourceDay: request('laboratory:sourceDay', (day?: string) => (day === undefined ? {} : { day })).answers<SourceDayAnswer>(),
  labApprovalMode: request('laboratory:approvalMode', withoutPayload).answers<ApprovalMode | null>(),

  // Requests that read or change one or more tests. Most changes return the new records.
  labTest: request('laboratory:test', (labTestId: string) => ({ labTestId })).answers<LabTestView>(),
  labCollect: request('laboratory:collect', (labTestIds: string[], collectedBy: string, collectedAt: string) => ({
    labTestIds,
    collectedBy,
    collectedAt,
  })).answers<LabTestRecord[]>(),
  labReject: request('laboratory:reject', testReason).answers<LabTestRecord>(),
  labUndoCollection: request('laboratory:undoCollection', (labTestId: string) => ({ labTestId })).answers<LabTestRecord>(),
  labClaim: request('laboratory:claim', (labTestId: string) => ({ labTestId })).answers<LabTestRecord>(),
  labSave: request(
    'laboratory:save',
    (labTestId: string, expectedLatestId: string | null, results: ResultEntry[], remark: string) => ({
      labTestId,
      expectedLatestId,
      results,
      remark,
    }),
  ).answers<LabTestRecord>(),
  labSubmit: request('laboratory:submit', (tests: SeenTest[]) => ({ tests })).answers<LabTestRecord[]>(),
  labApprove: request('laboratory:approve', (tests: SeenTest[], secret: string) => ({ tests, secret })).answers<
    LabTestRecord[]
  >(),
  labSendBack: request('laboratory:sendBack', (labTestId: string, note: string) => ({
    labTestId,
    note,
  })).answers<LabTestRecord>(),
  labRevise: request('laboratory:revise', (labTestId: string, input: TypedRevision) => ({
    labTestId,
    ...input,
  })).answers<LabTestRecord>(),
  labNotDone: request('laboratory:notDone', testReason).answers<LabTestRecord>(),
  labReopen: request('laboratory:reopen', testReason).answers<LabTestRecord>(),
  labSloBreachReason: request('laboratory:sloBreachReason', testReason).answers<LabTestRecord>(),
  labChangeTestSource: request('laboratory:changeTestSource', (labTestIds: string[], sourceId: string) => ({
    labTestIds,
    sourceId,
  })).answers<LabTestRecord[]>(),
  /**
   * If several computers changed a test independently, this request chooses the work whose last record is `chosenHeadId`. The
   * choice is saved on the server, and this computer receives it with the next sync.
   */
  labChooseChain: request('laboratory:chooseChain', (labTestId: string, chosenHeadId: string) => ({ labTestId, chosenHeadId })),

  reportSetupGet: request('laboratory:getReportSetup', withoutPayload).answers<ReportSetup>(),
  reportSetupSetApprovalMode: request('laboratory:setApprovalMode', (mode: ApprovalMode) => ({ mode })).answers<ReportSetup>(),
  reportSetupSetPatientInvoiceReportDepartmentSignatories: request(
    'laboratory:setPatientInvoiceReportDepartmentSignatories',
    (departmentCode: string, patientInvoiceReportSignatoryIds: string[]) => ({
      departmentCode,
      patientInvoiceReportSignatoryIds,
    }),
  ).answers<ReportSetup>(),
  reportSetupSetLetterheadImage: request(
    'laboratory:setLetterheadImage',
    (slot: LetterheadImageRequest['slot'], image: Image | null) => ({ slot, image }),
  ).answers<ReportSetup>(),
  letterheadsList: request('laboratory:listLetterheads', withoutPayload).answers<LetterheadList>(),
  letterheadsGet: request('laboratory:getLetterhead', (id: string) => ({ id })).answers<LetterheadDetail>(),
  letterheadsVersion: request('laboratory:getLetterheadVersion', (id: string, n: number) => ({
    id,
    n,
  })).answers<LetterheadVersion>(),
  letterheadsNew: request('laboratory:newLetterhead', singleArgument<NewLetterheadRequest>).answers<LetterheadDetail>(),
  letterheadsSaveDraft: request('laboratory:saveLetterheadDraft', (id: string, document: LetterheadDesign) => ({
    id,
    document,
  })).answers<LetterheadDetail>(),
  letterheadsUse: request('laboratory:useLetterhead', (id: string) => ({ id })).answers<LetterheadDetail>(),
  letterheadsChange: request('laboratory:changeLetterhead', (id: string, input: LetterheadChangeRequest) => ({
    id,
    input,
  })).answers<LetterheadDetail>(),
  letterheadsSetUses: request('laboratory:setLetterheadUses', singleArgument<LetterheadUsesRequest>).answers<LetterheadList>(),
  letterheadsAddPicture: request('laboratory:addLetterheadPicture', (image: Image) => ({ image })).answers<LetterheadPicture>(),
  letterheadsPicture: request('laboratory:letterheadPicture', (id: string) => ({ id })).answers<Image | null>(),
  letterheadSpaceGet: request('laboratory:letterheadSpace', withoutPayload).answers<LetterheadSpace>(),
  letterheadSpaceSet: request('laboratory:setLetterheadSpace', (space: LetterheadSpace) => ({ space })),

  reportPrepare: request('laboratory:prepareReport', (patientInvoiceId: string) => ({
    patientInvoiceId,
  })).answers<PreparedReport>(),
  reportView: request('laboratory:reportView', (patientInvoiceId: string) => ({ patientInvoiceId })).answers<ReportView>(),
  reportPrint: request(
    'laboratory:printReport',
    (patientInvoiceId: string, labTestIds: string[], goAheadReason: string | null, handOver?: boolean) => ({
      ...outgoing(patientInvoiceId, labTestIds, goAheadReason),
      ...(handOver !== undefined && { handOver }),
    }),
  ).answers<PrintedDocument>(),
  reportSave: request('laboratory:saveReport', outgoing).answers<Saved>(),
  reportWhatsapp: request(
    'laboratory:sendReport',
    (patientInvoiceId: string, labTestIds: string[], phone: string, goAheadReason: string | null) => ({
      ...outgoing(patientInvoiceId, labTestIds, goAheadReason),
      phone,
    }),
  ).answers<SentDocument>(),
  reportHandOver: request('laboratory:handOverReport', outgoing),
  reportPrintSample: request('laboratory:printSampleReport', withoutPayload).answers<{ outcome: PrintOutcome }>(),
  whatsappSent: request('laboratory:confirmSent', confirmation),
  printConfirmed: request('laboratory:confirmPrinted', confirmation),
};
