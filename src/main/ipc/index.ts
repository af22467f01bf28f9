/*
 * Joins the request definitions in `AREAS` with the rows that answer them, and returns one table
 * from channel name to handler. A request's key finds its row, while its channel becomes the key
 * in the finished table.
 */
import { AREAS } from '@orvane/requests';
import { accessRows } from './access.ts';
import { adminRows } from './admin.ts';
import { catalogRows } from './catalog.ts';
import { companyRows } from './company.ts';
import { computersRows } from './computers.ts';
import { Confirmations } from './confirmations.ts';
import { filesRows } from './files.ts';
import { financeRows } from './finance.ts';
import { flagsRows } from './flags.ts';
import type { Frame, HandlerInputs } from './frame.ts';
import { invoicingRows } from './invoicing.ts';
import { laboratoryRows } from './laboratory.ts';
import { overviewRows } from './overview.ts';
import { PageWatch } from './page-watch.ts';
import { patientsRows } from './patients.ts';
import type { Handler, HandlerTable } from './register.ts';
import type { Row, Rows } from './row.ts';
import { syncRows } from './sync.ts';

/**
 * The mapped type ties this object to `AREAS`: an area that is added there without rows here
 * doesn't compile.
 */
const ROWS: { [Area in keyof typeof AREAS]: Rows<(typeof AREAS)[Area]> } = {
  access: accessRows,
  admin: adminRows,
  catalog: catalogRows,
  company: companyRows,
  computers: computersRows,
  files: filesRows,
  finance: financeRows,
  flags: flagsRows,
  invoicing: invoicingRows,
  laboratory: laboratoryRows,
  overview: overviewRows,
  patients: patientsRows,
  sync: syncRows,
};

/** Creates the table of all requests that the window can send, with their handlers. */
export function createIpcHandlers(inputs: HandlerInputs): HandlerTable {
  // All handlers share this one frame. A print request can therefore leave a confirmation in
  // `confirmations` that a later request, on another channel, finds again.
  const frame: Frame = { ...inputs, confirmations: new Confirmations(), pageWatch: new PageWatch() };
  const handlers = Object.entries(AREAS).flatMap(([area, requests]) => {
    // The rows take different payloads, so the type is widened to just `answer` to look them up by
    // a string key.
    const rows: Record<string, Pick<Row<never, unknown>, 'answer'>> = ROWS[area as keyof typeof AREAS];
    return Object.entries(requests).map(([key, { channel }]): [string, Handler] => [
      channel,
      async sent => rows[key]?.answer(frame, channel, sent) ?? Promise.reject(new Error(`${key} has no row`)),
    ]);
  });
  // Channels must be unique across all areas, since a later entry with the same channel would
  // replace the earlier one.
  return Object.fromEntries(handlers);
}
