// What administrators keep on the server: parts of the whole company, and parts of each of its labs. Each is replaced whole.
// What can be worked out from them, from the log or from one another is kept nowhere.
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
  /** The invoice code that the computer enrolled with it gets; null for one that is no counter. */
  invoiceCode: string | null;
}

/** Where tests run. Its name and its retirement are those of the equipment or the vendor. */
export type Source = { id: string } & ({ equipmentId: string; vendorId: null } | { equipmentId: null; vendorId: string });

/** What a test costs at a source from a day on. A rate is added, never changed. */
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
  /** Oldest first; the last is in force. */
  versions: (SavedDesign & { number: number })[];
}

/** One lab's set-up. */
export interface Setup {
  lab: { id: string; name: string };
  settings: SettingsResponse;
  /** Switched on for this lab. */
  features: { name: string; label: string; switchedOnAt: string }[];
  /** Computers below it are held back until they are updated. */
  minAppVersion: string | null;
  roles: StaffRoleSummary[];
  computers: LabComputer[];
  activationCodes: ActivationCode[];

  tests: CatalogTest[];
  packages: Package[];
  /** Reviews turned down: gone until the master has a newer version. */
  dismissedReviews: { catalogTestId: string; toVersion: number }[];
  equipment: Omit<Equipment, 'sourceId' | 'vendorName'>[];
  sources: Source[];
  testSourceRates: TestSourceRate[];

  /** Each computer reads it with an invoice code of its own. */
  invoicing: Omit<InvoicingSetup, 'revision' | 'invoiceCode'>;
  clientStatements: (ClientStatement & { clientId: string })[];

  approvalMode: ApprovalMode;
  signatories: Signatory[];
  /** By department code: who signs its reports, in signing order. */
  departmentSignatories: Record<string, string[]>;
  letterheads: Letterhead[];
  /** The designs that print; null while the plain letterhead does. */
  letterheadUses: { reports: string; invoices: string } | null;
  letterheadImages: { header: string | null; footer: string | null };
  /** Signatures, and the pictures of letterheads, by the id under which computers fetch them. */
  pictures: Record<string, Image>;
}

export interface MasterTest {
  id: string;
  code: string;
  retiredAt: string | null;
  /** Published versions, oldest first: the first is version 1. */
  versions: ReadMasterCatalogTestContent[];
}

/** What all labs of the company share. The master catalog is the server's own; no lab changes it. */
export interface CompanySetup {
  people: Person[];
  masterTests: MasterTest[];
  departments: Department[];
  analytes: Analyte[];
}

/** What a snapshot, a list or a rule reads of a lab, as it stands or as a change would make it. */
export interface LabView {
  setup: Readonly<Setup>;
  company: Readonly<CompanySetup>;
}
