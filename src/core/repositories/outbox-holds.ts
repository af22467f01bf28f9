// Holds back changes that depend on a refused or conflicting change. They wait until a user resolves that change, or until a new
// version of the application sends it again.
import { HELD_BY_REFUSED, HELD_BY_UNIT, NOT_ADOPTED } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import {
  allRows,
  blocksDependentChanges,
  isPending,
  type OutboxRow,
  readConflictVersionJson,
  setStatus,
  storeServerVersionOfConflict,
  waitsForRefusedChange,
} from './outbox-rows.ts';

/** Stops changes from being sent while they depend on a change that was refused or has a conflict. Returns the updated outbox. */
export function holdAll(db: Database, at: string): OutboxRow[] {
  const rows = allRows(db);
  if (rows.every(isPending)) return rows;
  // Each change that must wait can make other changes wait too, so this repeats until no more are found.
  while (holdBehindUnsettled(db, rows, at) + holdUnitsOfHeld(db, rows) > 0);
  return rows;
}

/**
 * Marks the changes that can't be sent yet because they depend on a refused or conflicting change. Returns how many were marked.
 */
export function holdBehindUnsettled(db: Database, rows: OutboxRow[], at: string): number {
  const pending = rows.filter(isPending);
  const ofRecord = Map.groupBy(pending, row => row.aggregateId);
  const buildingOn = Map.groupBy(pending, row => row.buildsOn);
  let held = 0;
  for (const blocker of rows.filter(blocksDependentChanges)) {
    const refused = blocker.status === 'refused';
    const dependent = refused ? buildingOn.get(blocker.aggregateId) : undefined;
    const behind = [...(ofRecord.get(blocker.aggregateId) ?? []), ...(dependent ?? [])];
    for (const row of behind) {
      if (row.seq < blocker.seq || !isPending(row)) continue;
      if (refused) {
        setStatus(db, row, 'refused', HELD_BY_REFUSED);
      } else {
        storeServerVersionOfConflict(db, row, readConflictVersionJson(db, blocker), at);
        setStatus(db, row, 'conflicted', NOT_ADOPTED);
      }
      held++;
    }
  }
  return held;
}

/**
 * Changes that were saved together must reach the server together. If one of them can't be sent, this stops the others too, and
 * returns how many it stopped.
 */
export function holdUnitsOfHeld(db: Database, rows: OutboxRow[]): number {
  const unsettled = new Set(rows.filter(row => !isPending(row)).map(row => row.unitId));
  const mates = rows.filter(row => isPending(row) && row.unitId !== null && unsettled.has(row.unitId));
  for (const row of mates) setStatus(db, row, 'refused', HELD_BY_UNIT);
  return mates.length;
}

/**
 * Call this after a user has resolved a refused or conflicting change. Changes that waited only for that change can then be sent.
 */
export function releaseHeldUnits(db: Database, at: string): void {
  for (const row of allRows(db)) if (waitsForRefusedChange(row)) setStatus(db, row, 'pending', null);
  holdAll(db, at);
}
