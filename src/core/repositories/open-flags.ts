import { SETTLER_FLAG_CODES } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { prepareOnce } from './sql.ts';

/**
 * SQL for the id of a flag's settlement. A flag is a warning about a record, and a settlement says how a user dealt with it. The
 * earliest settlement that counts is used. If it was made on the server, `permitted` says whether it counts. If it was made on a
 * lab computer, it counts unless the server refused it. The server does this by rejecting the change that contains the
 * settlement, or by raising a second flag with the settlement's id.
 */
export const SETTLEMENT_THAT_COUNTS = `(
  SELECT s.id FROM flag_settlement s
  WHERE s.flag_id = flag.id AND (s.permitted = 1 OR (
    s.permitted IS NULL
    AND NOT EXISTS (
      SELECT 1 FROM flag notice
      WHERE notice.aggregate_type = 'flag' AND notice.aggregate_id = flag.id
        AND notice.code IN (${SETTLER_FLAG_CODES.map(code => `'${code}'`).join(', ')})
        AND lower(json_extract(notice.detail, '$.settlementId')) = lower(s.id))
    AND NOT EXISTS (
      SELECT 1 FROM outbox WHERE status = 'refused' AND lower(json_extract(entry, '$.id')) = lower(s.id))))
  ORDER BY julianday(s.settled_at), s.id LIMIT 1)`;

/**
 * Returns the ids, in lower case, of all records with an open flag (a warning). A flag can be about an earlier flag, for example
 * if a user settled that flag without permission. Then the earlier flag's record is included too.
 */
export function openFlagRecords(db: Database): Set<string> {
  const rows = prepareOnce<[], { id: string }>(
    db,
    `WITH RECURSIVE flagged (type, id) AS (
       SELECT aggregate_type, aggregate_id FROM flag WHERE ${SETTLEMENT_THAT_COUNTS} IS NULL
       UNION
       SELECT flag.aggregate_type, flag.aggregate_id FROM flagged
       JOIN flag ON flagged.type = 'flag' AND lower(flag.id) = lower(flagged.id)
     )
     SELECT lower(id) AS id FROM flagged`,
  ).all();
  return new Set(rows.map(({ id }) => id));
}
