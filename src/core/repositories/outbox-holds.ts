// Keeps a change back while something it depends on was refused or is in conflict, and lets it go when that is settled.
import { HELD_BY_REFUSED, HELD_BY_UNIT, NOT_ADOPTED } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { allRows, conflictState, isBlocker, isHeld, isPending, noteConflict, type OutboxRow, setStatus } from './outbox-rows.ts';

/** Holds everything that must wait, and answers the outbox as it then stands. */
export function holdAll(db: Database, at: string): OutboxRow[] {
  const rows = allRows(db);
  if (rows.every(isPending)) return rows;
  // A change held with its unit keeps back the later ones of its record, and those hold their own units in turn.
  while (holdBehindUnsettled(db, rows, at) + holdUnitsOfHeld(db, rows) > 0);
  return rows;
}

/** Answers how many changes it held. */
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
        noteConflict(db, row, conflictState(db, blocker), at);
        setStatus(db, row, 'conflicted', NOT_ADOPTED);
      }
      held++;
    }
  }
  return held;
}

/** A unit is sent whole or not at all. Answers how many changes it held. */
export function holdUnitsOfHeld(db: Database, rows: OutboxRow[]): number {
  const unsettled = new Set(rows.filter(row => !isPending(row)).map(row => row.unitId));
  const mates = rows.filter(row => isPending(row) && row.unitId !== null && unsettled.has(row.unitId));
  for (const row of mates) setStatus(db, row, 'refused', HELD_BY_UNIT);
  return mates.length;
}

/**
 * Lets go of what waited only for a change now settled: everything held is released, and what must still wait is held again.
 */
export function releaseHeldUnits(db: Database, at: string): void {
  for (const row of allRows(db)) if (isHeld(row)) setStatus(db, row, 'pending', null);
  holdAll(db, at);
}
