// Checks and stores the changes that a computer sends. Changes that were saved together are stored together or not at all.
import {
  type ChangeEntry,
  type ChangeUnit,
  EVENT_PAYLOADS,
  eventTypeInfo,
  type PushResult,
  upgradeEntryIfPossible,
} from '@orvane/contracts';
import { applyPatientEvent, DomainError, type PatientState } from '@orvane/domain';
import { raiseFlags } from './flags/raise.ts';
import type { Lab, LabChange } from './lab.ts';
import { parentIdOf, sentPatient } from './log.ts';
import type { LabComputer } from './setup.ts';

export function pushUnits(lab: Lab, computer: LabComputer, units: ChangeUnit[]): PushResult[] {
  /**
   * The ids of records with a change that wasn't stored. Later changes of these records, and of records that depend on them, must
   * wait.
   */
  const waiting = new Set<string>();
  return units.flatMap(unit => pushUnit(lab, computer, unit, waiting));
}

function pushUnit(lab: Lab, computer: LabComputer, unit: ChangeUnit, waiting: Set<string>): PushResult[] {
  const written = unit.entries.filter(entry => !lab.log.holdsEntry(entry.id));
  const fresh = written.map(entry => upgradeEntryIfPossible(entry));
  const inUnit: InUnit = { records: new Set(), patients: new Map() };
  const verdicts = new Map<string, PushResult>();
  for (const entry of fresh) {
    const mustWait = [entry.aggregateId.toLowerCase(), parentIdOf(entry) ?? ''].some(id => waiting.has(id));
    const verdict: PushResult | null = mustWait ? { id: entry.id, status: 'later' } : judge(lab, computer, entry, inUnit);
    if (verdict) verdicts.set(entry.id, verdict);
    for (const id of recordsOf(entry)) inUnit.records.add(id);
  }
  if (verdicts.size === 0) {
    store(lab, written);
    raiseFlags(lab, unit.id, fresh);
  } else {
    remember(
      lab,
      fresh.filter(entry => verdicts.get(entry.id)?.status === 'conflict'),
    );
    for (const id of inUnit.records) waiting.add(id);
  }
  return unit.entries.map(entry => {
    if (!written.includes(entry)) return { id: entry.id, status: 'duplicate' };
    return verdicts.get(entry.id) ?? { id: entry.id, status: verdicts.size === 0 ? 'applied' : 'later' };
  });
}

/**
 * Changes that were saved together are all checked before any of them is stored. This contains the records of the changes already
 * checked, because later changes may depend on them.
 */
interface InUnit {
  records: Set<string>;
  patients: Map<string, PatientState>;
}

/** The ids of the records that an entry creates or changes. A new order also creates its tests. */
function recordsOf(entry: ChangeEntry): string[] {
  const tests = entry.type === 'PatientOrderOpened' ? ((entry.payload as { tests?: { id: string }[] }).tests ?? []) : [];
  return [entry.aggregateId, ...tests.map(test => test.id)].map(id => id.toLowerCase());
}

/** Checks an entry, and returns the reason not to store it, or null. */
function judge(lab: Lab, computer: LabComputer, entry: ChangeEntry, inUnit: InUnit): PushResult | null {
  const refused = (reason: string): PushResult => ({ id: entry.id, status: 'refused', reason });
  const info = eventTypeInfo(entry.type);
  if (info?.origin !== 'computer' || info.aggregateType !== entry.aggregateType) return refused('UNKNOWN_EVENT');
  if (entry.schemaVersion < info.version) return refused('INVALID_PAYLOAD');
  if (entry.labId !== lab.setup.lab.id || entry.labComputerId !== computer.id) return refused('OTHER_COMPUTER');
  const actor = lab.company.people.find(person => person.id === entry.actorId);
  if (!actor) return refused('ACTOR_UNKNOWN');
  if (entry.aggregateType === 'patient') {
    // If the user is deactivated, changes to patients are refused, because a colleague can repeat them. Other work, such as
    // payments and results, has really happened, so it is stored with a warning.
    if (actor.deactivatedAt) return refused('ACTOR_DEACTIVATED');
    return judgePatient(lab, entry, inUnit);
  }
  const schema = EVENT_PAYLOADS[entry.type as keyof typeof EVENT_PAYLOADS];
  if (!schema?.safeParse(entry.payload).success) return refused('INVALID_PAYLOAD');
  // A record that is already stored is refused. This doesn't apply to flags, because the entry that marks a flag as settled has
  // the flag's own id.
  if (entry.aggregateType !== 'flag' && lab.log.holdsRecord(entry.aggregateId)) return refused('RECORD_EXISTS');
  const parent = parentIdOf(entry);
  // If the record to which this entry belongs isn't stored yet, the entry can't be stored either. The computer will send it again
  // later.
  if (parent && !lab.log.holdsRecord(parent) && !inUnit.records.has(parent)) return { id: entry.id, status: 'later' };
  return null;
}

function judgePatient(lab: Lab, entry: ChangeEntry, { patients }: InUnit): PushResult | null {
  const held = patients.get(entry.aggregateId) ?? lab.log.patient(entry.aggregateId)?.state ?? null;
  if (held && entry.baseVersion !== held.version) {
    return { id: entry.id, status: 'conflict', currentVersion: held.version, currentState: sentPatient(held) };
  }
  try {
    patients.set(entry.aggregateId, applyPatientEvent(held, { id: entry.aggregateId, labId: entry.labId }, entry));
    return null;
  } catch (error) {
    if (error instanceof DomainError) return { id: entry.id, status: 'refused', reason: error.code };
    throw error;
  }
}

function store(lab: Lab, entries: ChangeEntry[]): void {
  const receivedAt = lab.now();
  lab.commit(
    entries.map((entry): LabChange => ({ kind: 'entry', entry: { ...entry, origin: 'computer', skippable: false, receivedAt } })),
  );
}

/** Stores conflicts, so that a user can resolve them later. */
function remember(lab: Lab, conflicting: ChangeEntry[]): void {
  const told = conflicting.filter(entry => !lab.conflicts.has(entry.id));
  lab.commit(
    told.map(({ id, aggregateId }): LabChange => ({ kind: 'conflict', changeId: id, patientId: aggregateId, resolution: null })),
  );
}
