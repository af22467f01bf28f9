import { namesById } from '@orvane/domain';
import type { Lab } from '../lab.ts';
import type { Log } from '../log.ts';
import { type Books, readBooks } from './books.ts';
import { Records } from './records.ts';

const held = new WeakMap<Log, Records>();

/** All records of the lab's log. They are cached, so only entries added since the last call are read. */
export function recordsOf({ log }: Pick<Lab, 'log'>): Records {
  const records = held.get(log) ?? new Records();
  held.set(log, records);
  for (const entry of log.entries.slice(records.position)) records.add(entry);
  return records;
}

/** Prepares the lab's records for its financial reports. */
export function booksOf(lab: Lab): Books {
  return readBooks(recordsOf(lab), {
    ...lab.setup,
    timeZone: lab.setup.settings.timeZone,
    now: lab.now(),
    staffNames: namesById(lab.company.people),
  });
}
