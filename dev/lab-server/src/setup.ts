// The data that administrators set up. Changes replace whole parts, such as `tests`. Data that can be calculated isn't stored.
import type {
  Analyte,
  ApprovalMode,
  CatalogTest,
  ClientStatement,
  Department,
  Equipment,
  Image,
  InvoicingSetup,
  LetterheadDesign,
  Package,
  ReadMasterCatalogTestContent,
  SettingsResponse,
  StaffRoleSummary,
} from '@orvane/contracts';
import type { Person } from './people.ts';

export interface LabComputer {
  id: string;
  name: string;
  tokenHash: string;
  createdAt: string;
  invoiceCode: string | null;
  blockedAt: string | null;
  retiredAt: string | null;
}

export interface ActivationCode {
  codeHash: string;
  expiresAt: string;
  /** The first part of the new computer's invoice numbers. Null if the computer won't bill patients. */
  invoiceCode: string | null;
}

/**
 * A machine or an outside lab that runs tests. Its name, and whether it is retired, are read from the equipment record or the
 * vendor record.
 */
export type Source = { id: string } & ({ equipmentId: string; vendorId: null } | { equipmentId: null; vendorId: string });

/** What a test costs at a machine or outside lab from a certain day on. Rates are only added, and never changed. */
export interface TestSourceRate {
  id: string;
  testId: string;
  sourceId: string;
  costPaise: number;
  fromDay: string;
  note: string | null;
}

export interface Signatory {
  id: string;
  staffId: string;
  qualifications: string | null;
  signatureAssetId: string | null;
  sortOrder: number;
  retiredAt: string | null;
}

interface SavedDesign {
  document: LetterheadDesign;
  savedAt: string;
  savedBy: string;
}

export interface Letterhead {
  id: string;
  name: string;
  hidden: boolean;
  draft: SavedDesign | null;
  /** All published versions of the letterhead, oldest first. The last one is used for printing. */
  versions: (SavedDesign & { number: number })[];
}

export interface Setup {
  lab: { id: string; name: string };
  settings: SettingsResponse;
  /** The optional features that are turned on for this lab. */
  features: { name: string; label: string; switchedOnAt: string }[];
  /** The lowest version of the application that may sync; null for any. Computers with an older one must be updated first. */
  minAppVersion: string | null;
  roles: StaffRoleSummary[];
  computers: LabComputer[];
  activationCodes: ActivationCode[];

  tests: CatalogTest[];
  packages: Package[];
  /**
   * Updates and other offers of the master catalog that the lab has dismissed. Versions newer than `toVersion` are offered again.
   */
  dismissedReviews: { catalogTestId: string; toVersion: number }[];
  equipment: Omit<Equipment, 'sourceId' | 'vendorName'>[];
  sources: Source[];
  testSourceRates: TestSourceRate[];

  /** The billing setup without the invoice code, which is different for each computer. */
  invoicing: Omit<InvoicingSetup, 'revision' | 'invoiceCode'>;
  clientStatements: (ClientStatement & { clientId: string })[];

  approvalMode: ApprovalMode;
  signatories: Signatory[];
  /** For each department code, the ids of the department's signatories, in signing order. */
  departmentSignatories: Record<string, string[]>;
  letterheads: Letterhead[];
  /** The ids of the letterheads that are printed; null while the lab uses the plain letterhead. */
  letterheadUses: { reports: string; invoices: string } | null;
  letterheadImages: { header: string | null; footer: string | null };
  /** Pictures for letterheads, and images of signatures, by the id with which computers download them. */
  pictures: Record<string, Image>;
}

export interface MasterTest {
  id: string;
  code: string;
  retiredAt: string | null;
  /** All published versions, oldest first. The first one is version 1. */
  versions: ReadMasterCatalogTestContent[];
}

/** The setup that all labs of the company share. No lab can change `masterTests`, the company's master catalog. */
export interface CompanySetup {
  people: Person[];
  masterTests: MasterTest[];
  departments: Department[];
  analytes: Analyte[];
}

/**
 * A lab's data, either as it is now or as it would be after a change. The server compares both to find out what the change
 * affects.
 */
export interface LabView {
  setup: Readonly<Setup>;
  company: Readonly<CompanySetup>;
}
