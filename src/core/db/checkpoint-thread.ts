// Runs as a thread of its own: folds the log of a database that is open elsewhere into it, and ends.
import { workerData } from 'node:worker_threads';
import Database from 'better-sqlite3-multiple-ciphers';
import { unlock } from './open.ts';

const db = new Database(workerData.path);
unlock(db, workerData.key);
// Passive: whoever reads or writes meanwhile is not held up.
db.pragma('wal_checkpoint(PASSIVE)');
db.close();
