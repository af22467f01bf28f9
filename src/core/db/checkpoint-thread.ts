// Runs as a worker thread while another thread has the database open. Copies the write-ahead log into the database file, then
// ends.
import { workerData } from 'node:worker_threads';
import Database from 'better-sqlite3-multiple-ciphers';
import { unlock } from './open.ts';

const db = new Database(workerData.path);
unlock(db, workerData.key);
// Copies the write-ahead log into the database file. In the mode `PASSIVE`, this doesn't block other readers and writers.
db.pragma('wal_checkpoint(PASSIVE)');
db.close();
