// Holds a change in the outbox while another change that it depends on is refused or in conflict. Once a user has settled the
// other change, the held change may be sent.
import { HELD_BY_REFUSED, HELD_BY_UNIT, NOT_ADOPTED } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import {
  allRows,
  isBlocker,
  isPending,
  noteConflict,
  type OutboxRow,
  readConflictVersionJson,
  setStatus,
  waitsForRefusedChange,
} from './outbox-rows.ts';

/** Holds back every change that must wait for another one, and returns the updated outbox. */
export function holdAll(db: Database, at: string): OutboxRow[] {
  const rows = allRows(db);
  if (rows.every(isPending)) return rows;
  // Holding back a change can also hold back later changes of the same record, and then all changes made together with those. So
  // this repeats until nothing more is held back.
  while (holdBehindUnsettled(db, rows, at) + holdUnitsOfHeld(db, rows) > 0);
  return rows;
}

/** Holds back the changes that depend on a refused or conflicting change, and returns how many. */
export function holdBehindUnsettled(db: Database, rows: OutboxRow[], at: string): number {
  const pending = rows.filter(isPending);
  const ofRecord = Map.groupBy(pending, row => row.aggregateId);
  const buildingOn = Map.groupBy(pending, row => row.buildsOn);
  let held = 0;
  for (const blocker of rows.filter(isBlocker)) {
    const refused = blocker.status === 'refused';
    const dependent = refused ? buildingOn.get(blocker.aggregateId) : undefined;
    const behind = [...(ofRecord.get(blocker.aggregateId) ?? []), ...(dependent ?? [])];
    for (const row of behind) {
      if (row.seq < blocker.seq || !isPending(row)) continue;
      if (refused) {
        setStatus(db, row, 'refused', HELD_BY_REFUSED);
      } else {
        noteConflict(db, row, readConflictVersionJson(db, blocker), at);
        setStatus(db, row, 'conflicted', NOT_ADOPTED);
      }
      held++;
    }
  }
  return held;
}

/**
 * Changes that were saved together (a unit) are sent completely or not at all. If one of them is held back, this holds back the
 * others too, and returns how many.
 */
export function holdUnitsOfHeld(db: Database, rows: OutboxRow[]): number {
  const unsettled = new Set(rows.filter(row => !isPending(row)).map(row => row.unitId));
  const mates = rows.filter(row => isPending(row) && row.unitId !== null && unsettled.has(row.unitId));
  for (const row of mates) setStatus(db, row, 'refused', HELD_BY_UNIT);
  return mates.length;
}

/** Releases all held changes after a conflict or refusal was settled, then holds those again that must still wait. */
export function releaseHeldUnits(db: Database, at: string): void {
  for (const row of allRows(db)) if (waitsForRefusedChange(row)) setStatus(db, row, 'pending', null);
  holdAll(db, at);
}
