// The lab's audit log, which is read page by page. It contains entries from the lab's computers and from the server itself.
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import {
  type AuditEntry,
  type AuditPage,
  type AuditQuery,
  type AuditUploadResponse,
  auditTargetType,
  type LocalAuditLogEvent,
  parseLocalAuditLogEvent,
} from '@orvane/contracts';
import { hasPermission, isObject, seesTestCosts } from '@orvane/domain';
import type { Lab, LabChange } from './lab.ts';
import type { Person } from './people.ts';
import type { LabComputer } from './setup.ts';

type Fields = Record<string, unknown>;

/** What a person did to a record. The person, the time and the computer are added from the request. */
export interface AuditNote {
  /** The record's kind and what happened to it, such as "staff-role.updated". */
  action: string;
  targetId: string;
  /** Only the changed fields, before and after the change. Never include a password or an activation code. */
  before?: Fields | null;
  after?: Fields | null;
  reason?: string | null;
}

/**
 * An action's name usually begins with the type of the record that it concerns. These names are exceptions. For example,
 * "conflict" concerns a `patient` record.
 */
const ABOUT: Readonly<Record<string, string>> = {
  'staff-login': 'staff',
  'staff-session': 'staff',
  'lab-computer-activation-code': 'labComputer',
  'test-source-rate': 'catalogTest',
  conflict: 'patient',
};

/** Finds the record type of an action: "catalog-test.saved" concerns a `catalogTest`. */
export function targetTypeOf(action: string): string {
  const [record = ''] = action.split('.');
  return ABOUT[record] ?? record.replace(/-(.)/g, (_, letter: string) => letter.toUpperCase());
}

/** The fields in which two states of a record differ. `before` is null for a new record. */
export function findChangedFields(before: object | null, after: object): Pick<AuditNote, 'before' | 'after'> {
  if (!before) return { before: null, after: { ...after } };
  const [was, is]: [Fields, Fields] = [{ ...before }, { ...after }];
  const changed = Object.keys({ ...was, ...is }).filter(field => !isDeepStrictEqual(was[field], is[field]));
  const only = (fields: Fields): Fields => Object.fromEntries(changed.map(field => [field, fields[field] ?? null]));
  return { before: only(was), after: only(is) };
}

/** Makes an audit entry. `person` is null for what a computer does before anyone has logged in. */
export function makeAuditEntry(lab: Lab, person: Person | null, computer: LabComputer, note: AuditNote): LabChange {
  const at = lab.now();
  const entry: AuditEntry = {
    id: randomUUID(),
    action: note.action,
    actorId: person?.id ?? null,
    actorName: person?.name ?? null,
    labComputerId: computer.id,
    labComputerName: computer.name,
    targetType: targetTypeOf(note.action),
    targetId: note.targetId,
    before: note.before ?? null,
    after: note.after ?? null,
    valuesWithheld: false,
    reason: note.reason ?? null,
    occurredAt: at,
    receivedAt: at,
  };
  return { kind: 'audit', entry };
}

function reportedEntry(lab: Lab, computer: LabComputer, event: LocalAuditLogEvent): LabChange {
  const { id, actorId, action, occurredAt, targetId, before, after, reason } = event;
  const entry: AuditEntry = {
    id,
    action,
    actorId,
    actorName: lab.company.people.find(person => person.id === actorId)?.name ?? null,
    labComputerId: computer.id,
    labComputerName: computer.name,
    targetType: auditTargetType(action),
    targetId: targetId ?? actorId ?? '',
    before: before ?? null,
    after: after ?? null,
    valuesWithheld: false,
    reason: reason ?? null,
    occurredAt,
    receivedAt: lab.now(),
  };
  return { kind: 'audit', entry };
}

/**
 * Stores audit events from a computer, each checked separately. An event that was sent before is accepted again, but not stored
 * twice.
 */
export function storeAuditEvents(lab: Lab, computer: LabComputer, events: unknown[]): AuditUploadResponse {
  const held = new Set(lab.audit.map(entry => entry.id));
  const kept: LabChange[] = [];
  const results = events.map((event): AuditUploadResponse['results'][number] => {
    const judged = parseLocalAuditLogEvent(event);
    if (!judged.ok) return { id: judged.id, status: 'refused', code: judged.code };
    const { id } = judged.event;
    if (!held.has(id)) kept.push(reportedEntry(lab, computer, judged.event));
    held.add(id);
    return { id, status: 'accepted' };
  });
  lab.commit(kept);
  return { results };
}

/**
 * A page of the audit log, newest entries first, with only what the reader may see. The cursor is the number of older entries
 * that are left for later pages.
 */
export function auditPage(audit: readonly AuditEntry[], query: AuditQuery, permissions: readonly string[]): AuditPage {
  const wanted = (entry: AuditEntry): boolean =>
    (!query.from || Date.parse(entry.receivedAt) >= Date.parse(query.from)) &&
    (!query.to || Date.parse(entry.receivedAt) <= Date.parse(query.to)) &&
    (!query.actorId || entry.actorId === query.actorId) &&
    (!query.action || entry.action === query.action) &&
    (!query.targetType || entry.targetType === query.targetType) &&
    (!query.targetId || entry.targetId === query.targetId) &&
    (!query.about || entry.targetId === query.about);
  const entries: AuditEntry[] = [];
  for (let place = query.cursor ? Number(query.cursor) : audit.length; place > 0; place--) {
    const entry = audit[place - 1];
    if (!entry || !wanted(entry)) continue;
    if (entries.length === query.limit) return { entries, nextCursor: String(place) };
    entries.push(asSeenBy(permissions, entry));
  }
  return { entries, nextCursor: null };
}

const PRICE = 'purchasePricePaise';

function asSeenBy(permissions: readonly string[], entry: AuditEntry): AuditEntry {
  const withheld =
    (entry.targetType === 'patient' && !hasPermission(permissions, 'patients.read')) ||
    (entry.action === 'test-source-rate.added' && !seesTestCosts(permissions));
  if (withheld) return { ...entry, before: null, after: null, valuesWithheld: true };
  if (entry.targetType !== 'equipment' || seesTestCosts(permissions)) return entry;
  return { ...entry, before: withoutPrice(entry.before), after: withoutPrice(entry.after) };
}

const withoutPrice = (fields: unknown): unknown =>
  isObject(fields) ? Object.fromEntries(Object.entries(fields).filter(([field]) => field !== PRICE)) : fields;
