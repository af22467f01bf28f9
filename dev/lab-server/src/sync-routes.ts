// The routes that a computer uses to sync, with its own token: snapshots, pictures, the log of changes, and the stream that
// announces new changes.
import { auditUploadRequestSchema, logPosition, pushRequestSchema } from '@orvane/contracts';
import { type Context, Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { streamSSE } from 'hono/streaming';
import { z } from 'zod';
import { storeAuditEvents } from './audit.ts';
import type { Company } from './company.ts';
import { earlierResults } from './earlier-results.ts';
import { type AtComputer, syncingComputer } from './guards.ts';
import { sentPatient } from './log.ts';
import { pictureResponse } from './pictures.ts';
import { pushUnits } from './push.ts';
import { read, readCheckedBody } from './reading.ts';
import { Refusal } from './refusal.ts';
import { catalog, directory, invoicingForComputer, reportSetup } from './snapshots.ts';
import { workingData } from './working-data.ts';

/**
 * A push must state exactly this number. Both higher and lower ones are refused.
 */
const PROTOCOL_VERSION = 3;
const HEARTBEAT_MS = 15_000;
/**
 * Query values arrive as text, so the limit is converted first. Then 1 and 1000 pass, while 0,
 * 1001 and 2.5 don't.
 */
const pageQuery = z.object({ after: logPosition, limit: z.coerce.number().int().min(1).max(1000) });

interface SyncOptions {
  /** The maximum size of a push request. A larger one is refused with status 413. */
  mostPushBytes: number;
}

export function syncRoutes(company: Company, { mostPushBytes }: SyncOptions): Hono<{ Variables: AtComputer }> {
  const routes = new Hono<{ Variables: AtComputer }>();
  // Must stay before the routes, because Hono runs handlers in the order they are added. The
  // routes read the lab and the computer that are set here, and none of them runs if the token is
  // refused.
  routes.use(async (c, next) => {
    const { lab, computer } = syncingComputer(company, c);
    c.set('lab', lab);
    c.set('computer', computer);
    await next();
  });

  const tooLarge = bodyLimit({
    maxSize: mostPushBytes,
    // Throwing makes this a refusal like the others, instead of the default response of bodyLimit.
    onError: () => {
      throw new Refusal(413);
    },
  });
  routes.post('/push', tooLarge, async c => {
    const { protocolVersion, units } = await readCheckedBody(c, pushRequestSchema);
    // Checked before any unit is handled, so a push with another version changes nothing.
    if (protocolVersion !== PROTOCOL_VERSION) throw new Refusal(426);
    return c.json({ results: pushUnits(c.var.lab, c.var.computer, units) });
  });
  routes.get('/pull', c => {
    const { after, limit } = read(pageQuery, c.req.query());
    const { lab, computer } = c.var;
    // Saved on each valid pull, even if there are no new entries.
    lab.see(computer.id, { lastSyncedAt: lab.now() });
    return c.json(lab.log.page(after, limit));
  });
  routes.get('/start', c => {
    const { lab } = c.var;
    // Nothing is awaited between the two reads, so no change can fall between the position and the
    // entries.
    return c.json({ position: lab.log.lastPosition, entries: workingData(lab) });
  });
  routes.get('/records/:type/:id', c => c.json({ entries: c.var.lab.log.group(c.req.param('id')) }));

  routes.get('/patients/:id', c => {
    const { lab } = c.var;
    const held = lab.log.patient(c.req.param('id'));
    if (!held) throw new Refusal(404);
    // The name is null if the person who made the change isn't among the people of the company.
    const changedBy = lab.company.people.find(person => person.id === held.changedById)?.name ?? null;
    return c.json({ version: held.state.version, state: sentPatient(held.state), changedBy });
  });
  routes.get('/patients/:id/earlier-results', c => c.json({ results: earlierResults(c.var.lab, c.req.param('id')) }));

  routes.get('/directory', c => c.json(directory(c.var.lab)));
  routes.get('/catalog', c => unlessKnown(c, catalog(c.var.lab)));
  routes.get('/invoicing', c => unlessKnown(c, invoicingForComputer(c.var.lab, c.var.computer)));
  routes.get('/report-setup', c => unlessKnown(c, reportSetup(c.var.lab)));
  routes.get('/assets/:id', c => {
    return pictureResponse(c.var.lab.setup.pictures[c.req.param('id')]);
  });

  routes.post('/audit-log', async c => {
    const { events } = await readCheckedBody(c, auditUploadRequestSchema);
    return c.json(storeAuditEvents(c.var.lab, c.var.computer, events));
  });

  routes.get('/stream', c =>
    streamSSE(c, async stream => {
      let ended = false;
      // The event carries no data and only says that something changed. The entries themselves
      // come from the pull route. The returned function stops the listening.
      const hint = c.var.lab.listen(() => void stream.writeSSE({ event: 'change', data: '' }));
      // Without this, the lab would keep calling a listener whose connection is gone.
      stream.onAbort(() => {
        ended = true;
        hint();
      });
      // The stream closes when this callback returns, so the loop keeps it open. The first
      // heartbeat is sent at once.
      while (!ended) {
        await stream.writeSSE({ event: 'heartbeat', data: '' });
        await stream.sleep(HEARTBEAT_MS);
      }
    }),
  );
  return routes;
}

/**
 * Lets a computer skip a snapshot it already has: with revision 12, "known=12" gets an empty 204.
 * The revision may be a number, so it is compared as text. Without "known", the full snapshot is
 * sent.
 */
function unlessKnown(c: Context, snapshot: { revision: string | number }): Response {
  return c.req.query('known') === String(snapshot.revision) ? c.body(null, 204) : c.json(snapshot);
}
