// What the lab's administrators keep on the server. Each part is replaced whole, and its revision counts the replacements.
import type {
  CatalogSnapshot,
  Directory,
  Equipment,
  InvoicingSetup,
  ReportSetup,
  SettingsResponse,
  StaffRoleSummary,
} from '@orvane/contracts';
import type { HashedSecret } from './secrets.ts';

export interface StaffMember {
  id: string;
  name: string;
  title: string | null;
  deactivatedAt: string | null;
  staffRoleIds: string[];
  companyAdmin: boolean;
  login: { username: string; password: HashedSecret; mustChange: boolean } | null;
}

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

export interface Picture {
  contentType: 'image/png' | 'image/jpeg';
  base64: string;
}

export interface Setup {
  lab: { id: string; name: string };
  settings: SettingsResponse & { features: string[] };
  roles: StaffRoleSummary[];
  staff: StaffMember[];
  computers: LabComputer[];
  activationCodes: ActivationCode[];
  catalog: Omit<CatalogSnapshot, 'revision'>;
  /** Each computer reads it with an invoice code of its own. */
  invoicing: Omit<InvoicingSetup, 'revision' | 'invoiceCode'>;
  equipment: Equipment[];
  reportSetup: Omit<ReportSetup, 'revision'>;
  pictures: Record<string, Picture>;
}

export type SetupPart = keyof Setup;

/** The parts that computers hold as a snapshot, by the name under which a new revision is announced. */
export const SNAPSHOT_PARTS = {
  catalog: 'catalog',
  invoicing: 'invoicing',
  reportSetup: 'reportSetup',
} as const satisfies Partial<Record<SetupPart, string>>;

export function permissionsOf(setup: Setup, person: StaffMember): string[] {
  const roles = setup.roles.filter(role => person.staffRoleIds.includes(role.id));
  return [...new Set(roles.flatMap(role => role.permissions))].sort();
}

/** The widest limits among a person's roles; a refund limit of null is no limit. */
export function limitsOf(
  setup: Setup,
  person: StaffMember,
): Pick<Directory['staff'][number], 'discountLimitBp' | 'refundLimitPaise'> {
  const roles = setup.roles.filter(role => person.staffRoleIds.includes(role.id));
  return {
    discountLimitBp: Math.max(0, ...roles.map(role => role.discountLimitBp ?? 0)),
    refundLimitPaise: roles.some(role => role.refundLimitPaise === null)
      ? null
      : Math.max(0, ...roles.map(role => role.refundLimitPaise ?? 0)),
  };
}
