// The routes for the lab's computers: activating new ones with a code, setting their invoice codes, and blocking or retiring
// them.
import { randomBytes } from 'node:crypto';
import {
  type LabComputerActivationCodeResponse,
  type LabComputerList,
  type RequiredReasonRequest,
  requiredReasonRequestSchema,
  type SetInvoiceCodeRequest,
  setInvoiceCodeRequestSchema,
} from '@orvane/contracts';
import { DAY_MS, INVOICE_CODE, PERMISSION_SETS } from '@orvane/domain';
import { z } from 'zod';
import { findChangedFields } from '../audit.ts';
import { conflict, known } from '../refusal.ts';
import { type Ask, get, noInput, post, put, type Route } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import { tokenHash } from '../secrets.ts';
import type { LabComputer } from '../setup.ts';

const { labComputers } = PERMISSION_SETS;

export const labComputerRoutes: Route[] = [
  get('/lab-computers', labComputers, noInput, listComputers),
  post('/lab-computers/activation-codes', labComputers, z.strictObject({}), createActivationCode),
  post('/lab-computers/:id/block', labComputers, requiredReasonRequestSchema, block),
  post('/lab-computers/:id/unblock', labComputers, noInput, unblock),
  post('/lab-computers/:id/retire', labComputers, noInput, retire),
  put('/lab-computers/:id/code', labComputers, setInvoiceCodeRequestSchema, setInvoiceCode),
];

/**
 * The hash of each computer's token is taken out of the row, so it never reaches the browser.
 */
function listComputers({ lab, computer }: Ask): LabComputerList {
  return {
    labComputers: lab.setup.computers.map(({ tokenHash: _, ...one }) => {
      // The version comes from what the lab noted during requests, not from the setup. Both values
      // are null for a computer that never stated one.
      const { appVersion, appVersionSeenAt } = lab.seen(one.id);
      return { ...one, appVersion, appVersionSeenAt };
    }),
    ownLabComputerId: computer.id,
    features: lab.setup.features,
    minAppVersion: lab.setup.minAppVersion,
  };
}

/**
 * The readable code exists only in this response. The setup keeps its hash, and the audit note
 * mentions just the expiry time.
 */
function createActivationCode({ lab, change }: Ask): LabComputerActivationCodeResponse {
  // Five random bytes give ten hexadecimal characters.
  const code = randomBytes(5).toString('hex').toUpperCase();
  const expiresAt = new Date(Date.parse(lab.now()) + DAY_MS).toISOString();
  // A changed part of the setup replaces the old value completely, so the new list must repeat the
  // existing codes.
  const activationCodes = [...lab.setup.activationCodes, { codeHash: tokenHash(code), expiresAt, invoiceCode: null }];
  change({ action: 'lab-computer-activation-code.created', targetId: lab.id, after: { expiresAt } }, { activationCodes });
  return { code, expiresAt };
}

/** Finds the computer whose id is in the URL, and throws if it is retired. Retired computers can't be changed. */
function inUse({ lab, param }: Ask<'id'>, refusal = 'LAB_COMPUTER_RETIRED'): LabComputer {
  const held = known(lab.setup.computers, param('id'));
  if (held.retiredAt) throw conflict(refusal);
  return held;
}

/**
 * `after` must be a changed copy. If `before` itself were modified, the comparison would find no
 * differences to note.
 */
function save({ lab, change }: Ask<'id'>, action: string, before: LabComputer, after: LabComputer, reason?: string): void {
  const note = { action, targetId: before.id, ...findChangedFields(before, after), ...(reason && { reason }) };
  change(note, { computers: replaceRow(lab.setup.computers, after) });
}

function block(ask: Ask<'id'>, { reason }: RequiredReasonRequest): void {
  const held = inUse(ask);
  // Blocking again keeps the first time: a computer blocked at 09:00 and again at 11:00 still
  // shows 09:00, but the new reason is passed on.
  save(ask, 'lab-computer.blocked', held, { ...held, blockedAt: held.blockedAt ?? ask.lab.now() }, reason);
}

function unblock(ask: Ask<'id'>): void {
  const held = inUse(ask);
  save(ask, 'lab-computer.unblocked', held, { ...held, blockedAt: null });
}

function retire(ask: Ask<'id'>): void {
  const held = inUse(ask, 'ALREADY_RETIRED');
  // This is final, because `inUse` refuses every later change, including unblocking.
  save(ask, 'lab-computer.retired', held, { ...held, retiredAt: ask.lab.now() });
}

function setInvoiceCode(ask: Ask<'id'>, { code }: SetInvoiceCodeRequest): void {
  const held = inUse(ask);
  // Null removes the code and skips both checks, so several computers can be without one.
  if (code !== null && !INVOICE_CODE.test(code)) throw conflict('INVALID_INVOICE_CODE');
  // This compares objects, not ids, so `held` must be the stored row. With a copy, saving a
  // computer's present code again would be refused as taken.
  const others = ask.lab.setup.computers.filter(one => one !== held);
  // Retired computers are still in the list, so their codes can't be given to others.
  if (code !== null && others.some(({ invoiceCode }) => invoiceCode === code)) throw conflict('INVOICE_CODE_TAKEN');
  save(ask, 'lab-computer.invoice-code-changed', held, { ...held, invoiceCode: code });
}
