import type { ChangeEntry, ChangeUnit, PushResponse, PushResult } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { type AuditDropReason, uploadAudit } from '../audit/upload-audit.ts';
import { type AuditOutbox, type Clock, isDiskFull } from '../store/index.ts';
import type { NotedSnapshot } from './aggregates.ts';
import type { RecordRef } from './apply-pulled.ts';
import { BatchTooLargeError, isBrokenTransfer } from './errors.ts';
import type { FirstSyncStepId, FirstSyncSteps } from './first-sync-steps.ts';
import { sendFirstItemsThatFit } from './halving.ts';
import { RunFault, type SideStep, sideProblem, stopsAllSyncing } from './problems.ts';
import type { SyncStore } from './sync-store.ts';
import { PROTOCOL_VERSION, type SyncTransport } from './sync-transport.ts';
import { TransferSize } from './transfer-size.ts';

/**
 * The approximate number of entries sent in one request. Changes that were saved together are never separated, so there can be
 * more.
 */
const PUSH_TARGET = 200;
const PULL_LIMIT = 200;
const WANTED_PER_PASS = 50;

interface PassOptions {
  store: SyncStore;
  transport: SyncTransport;
  clock: Clock;
  audit?: AuditOutbox;
  onAuditDropped?: (reason: AuditDropReason, count: number) => void;
}

interface PassEvents {
  answered(): void;
  problem(code: string): void;
}

/**
 * One round of syncing. If sending or receiving changes fails, the round ends with an error. If another step fails, the round
 * usually continues, and the next round tries that step again.
 */
export class SyncPass {
  readonly #options: PassOptions;
  readonly #steps: FirstSyncSteps;
  readonly #events: PassEvents;
  readonly #pushes = new TransferSize(PUSH_TARGET);
  readonly #pages = new TransferSize(PULL_LIMIT);
  /**
   * The ids of units (changes saved together) that were too large even when sent alone, in the order of their last attempt. They
   * are tried again at the end of each sync, so that other changes don't wait for them.
   */
  readonly #tooLarge = new Set<string>();
  #pageByPage = false;
  /** The number of entries received so far. The count continues after an interrupted sync. */
  #received = 0;
  /**
   * The last error code of each step that may fail without stopping the sync, or null if the step succeeded. The same error isn't
   * reported twice in a row.
   */
  readonly #problems = new Map<SideStep, string | null>();
  /** How often each record could not be fetched from the server, by record id. */
  readonly #misses = new Map<string, number>();

  constructor(options: PassOptions, steps: FirstSyncSteps, events: PassEvents) {
    this.#options = options;
    this.#steps = steps;
    this.#events = events;
  }

  async run(): Promise<void> {
    const { store, transport, audit } = this.#options;
    const wasOverdue = await store.isOverdue();
    // If this computer's data is old, it receives the lab's data even if the server can't take one of its changes. Otherwise, nobody
    // could log in after an absence. Without an absence, people would go on working with old prices and debts.
    const mustPull = await store.isLastSyncOld();
    let pushError: unknown = null;
    await this.#push(this.#pushes, this.#tooLarge).catch((error: unknown) => {
      if (!mustPull || stopsAllSyncing(error)) throw error;
      pushError = error;
    });
    await this.#pull();
    await this.#aside('RECORDS', () => this.#fetchBack());
    await this.#refresh('staff', 'DIRECTORY', async () => {
      const directory = await transport.fetchDirectory();
      await store.saveDirectory(directory);
      return directory.staff.length;
    });
    const stale = await store.staleSnapshots();
    await this.#refreshIfStale(stale, 'catalog', 'tests', 'CATALOG', async () => {
      const catalog = await transport.fetchCatalog(await store.catalogRevision());
      if (catalog) await store.saveCatalog(catalog);
      return catalog?.tests.length;
    });
    await this.#refreshIfStale(stale, 'invoicing', 'invoicing', 'INVOICING', async () => {
      const setup = await transport.fetchInvoicingSetup(await store.invoicingRevision());
      if (setup) await store.saveInvoicingSetup(setup);
      return setup?.clients.length;
    });
    await this.#refreshReportSetup(stale.has('reportSetup'));
    if (audit) await this.#uploadAudit(audit);
    // An overdue sync is complete once prices, debts and the invoice code are up to date. Any other sync is complete unless this
    // computer slept for weeks in the middle of it.
    const isComplete = (wasOverdue && this.#steps.allNeededDone) || !(await store.isOverdue());
    if (isComplete) await this.#storeTime();
    if (pushError) throw pushError;
    // Changes that were too large to send are tried again last, because an error here ends the whole sync.
    await this.#pushTooLarge();
  }

  /** Stores the time of this sync. If it is the first one that completed all steps, also notes that this computer is set up. */
  async #storeTime(): Promise<void> {
    const { store, transport, clock } = this.#options;
    const now = clock.now();
    const at = now.toISOString();
    const aheadMs = transport.clockAheadMs?.() ?? null;
    const byServer = aheadMs === null ? null : new Date(now.getTime() - aheadMs).toISOString();
    await store.setLastSyncedAt(at, byServer);
    if (this.#steps.allDone && !(await store.isSetUp())) await store.markSetUp(byServer ?? at);
  }

  /**
   * Sends all pending changes, in groups that were saved together. Skips the groups whose ids are in `leftOut`, and other groups
   * that change the same records.
   */
  async #push(portion: TransferSize, leftOut: Iterable<string>): Promise<void> {
    const { store } = this.#options;
    /** The ids of units (changes saved together) to skip in this call, including those that the server postpones. */
    const later = new Set(leftOut);
    for (;;) {
      const pending = await store.pendingUnits(portion.size, later);
      if (pending.length === 0) break;
      const { sent, answer } = await sendFirstItemsThatFit(pending, units => this.#send(portion, units));
      this.#events.answered();
      const results = new Map(answer.results.map(result => [result.id, result]));
      for (const unit of sent) {
        for (const entry of unit.entries) {
          const result = results.get(entry.id);
          if (!result) throw new RunFault('PUSH_INCOMPLETE');
          if (result.status === 'later') later.add(unit.id);
          else await this.#mark(entry, result);
        }
      }
    }
    portion.allIsThrough();
    await store.removeSentVendorEntries();
  }

  async #send(portion: TransferSize, units: readonly ChangeUnit[]): Promise<PushResponse> {
    const entries = sum(units, unit => unit.entries.length);
    try {
      return await portion.carry(entries, () => this.#options.transport.push({ protocolVersion: PROTOCOL_VERSION, units }));
    } catch (error) {
      const [unit, ...others] = units;
      if (unit && others.length === 0 && (isBrokenTransfer(error) || error instanceof BatchTooLargeError)) {
        // If the transfer broke off, the connection may be down, or the unit (changes saved together) may be too large. If
        // `#pull` succeeds, the connection works, so the unit is marked as too large. Otherwise, `#pull` throws an error.
        if (isBrokenTransfer(error) && !this.#tooLarge.has(unit.id)) await this.#pull();
        this.#tooLarge.delete(unit.id);
        this.#tooLarge.add(unit.id);
      }
      throw error;
    }
  }

  /**
   * Tries again to send large changes that couldn't be sent before, because the connection may be faster now. Then sends the
   * changes that waited for them.
   */
  async #pushTooLarge(): Promise<void> {
    for (const id of [...this.#tooLarge]) {
      const others = [...this.#tooLarge].filter(other => other !== id);
      await this.#push(new TransferSize(1), others).catch((error: unknown) => {
        // The server has just responded to other requests, so the connection works. If this transfer breaks off, it must be too
        // large.
        throw isBrokenTransfer(error) ? new BatchTooLargeError() : error;
      });
      this.#tooLarge.delete(id);
    }
  }

  async #mark(entry: ChangeEntry, result: Exclude<PushResult, { status: 'later' }>): Promise<void> {
    const { store } = this.#options;
    if (result.status === 'conflict') await store.recordConflict(entry, result.currentVersion, result.currentState);
    else if (result.status === 'refused') await store.markRefused(entry.id, result.reason ?? 'REFUSED');
    else await store.markSent(entry.id);
  }

  async #pull(): Promise<void> {
    const { store, transport } = this.#options;
    this.#steps.beginStep('records');
    if ((await store.getCursor()) === '0' && !this.#pageByPage) await this.#start();
    for (;;) {
      const after = await store.getCursor();
      const limit = this.#pages.size;
      const page = await this.#pages.carry(limit, () => transport.pull(after, limit));
      this.#events.answered();
      await store.applyPulled(page.entries, page.nextAfter);
      this.#received += page.entries.length;
      if (!page.hasMore) break;
      if (BigInt(page.nextAfter) <= BigInt(after)) throw new RunFault('PULL_NO_PROGRESS');
    }
    this.#pages.allIsThrough();
    if (!(await store.isSetUp()) || (await store.isLastSyncOld())) await store.markClosedInvoices();
    this.#steps.endStep('records', null, this.#received);
    this.#received = 0;
  }

  /**
   * Downloads all of the lab's data to a new computer in one request. If the download breaks off or the disk is full, none of the
   * data is kept. The next attempts then download it in pages, and keep each page.
   */
  async #start(): Promise<void> {
    const { store, transport } = this.#options;
    try {
      const start = await transport.start();
      this.#events.answered();
      await store.applyStart(start.entries, start.position);
      this.#received += start.entries.length;
    } catch (error) {
      this.#pageByPage = isBrokenTransfer(error) || isDiskFull(error);
      throw error;
    }
  }

  /**
   * Fetches records that are missing or outdated on this computer. For example, if a payment arrives for an old invoice that was
   * removed from this computer, fetches that invoice again.
   */
  async #fetchBack(): Promise<void> {
    const { store, transport } = this.#options;
    const missesOf = ({ aggregateId }: RecordRef) => this.#misses.get(aggregateId) ?? 0;
    // The records with the fewest failed attempts are fetched first. Otherwise each sync might request only records that the
    // server can't return.
    const wanted = await store.wantedRecords(WANTED_PER_PASS + this.#misses.size);
    const stillWanted = new Set(wanted.map(({ aggregateId }) => aggregateId));
    for (const id of this.#misses.keys()) if (!stillWanted.has(id)) this.#misses.delete(id);
    const next = wanted.toSorted((a, b) => missesOf(a) - missesOf(b)).slice(0, WANTED_PER_PASS);
    await throughAll(next, async ref => {
      this.#misses.set(ref.aggregateId, missesOf(ref) + 1);
      const { entries } = await transport.fetchRecords(ref);
      await store.applyFetched(ref, entries);
      this.#misses.delete(ref.aggregateId);
    });
  }

  /**
   * Updates the report setup and its pictures. If only a picture is missing, this step of the first sync still counts as done,
   * and reports are printed without the picture.
   */
  async #refreshReportSetup(isStale: boolean): Promise<void> {
    const { store, transport } = this.#options;
    this.#steps.beginStep('reports');
    let isHeld = false;
    const problem = await this.#aside('REPORT_SETUP', async () => {
      if (isStale) {
        const setup = await transport.fetchReportSetup(await store.patientInvoiceReportSetupRevision());
        if (setup) await store.saveReportSetup(setup);
      }
      isHeld = true;
      await throughAll(await store.missingPatientInvoiceReportAssets(), async id => {
        await store.savePatientInvoiceReportAsset(id, await transport.fetchAsset(id));
      });
    });
    this.#steps.endStep('reports', isHeld ? null : problem);
  }

  async #refreshIfStale(
    stale: ReadonlySet<NotedSnapshot>,
    snapshot: NotedSnapshot,
    step: FirstSyncStepId,
    prefix: SideStep,
    refresh: () => Promise<number | undefined>,
  ): Promise<void> {
    if (stale.has(snapshot)) await this.#refresh(step, prefix, refresh);
    else this.#steps.skipStep(step);
  }

  /**
   * Runs a step of the sync that may fail without ending the whole sync. `refresh` returns the number of items received, if it
   * counts them.
   */
  async #refresh(step: FirstSyncStepId, prefix: SideStep, refresh: () => Promise<number | undefined>): Promise<void> {
    this.#steps.beginStep(step);
    let count: number | undefined;
    const problem = await this.#aside(prefix, async () => {
      count = await refresh();
    });
    this.#steps.endStep(step, problem, count);
  }

  /**
   * Runs a part of the sync that may fail without ending the whole sync. Returns the error code, or null. Only errors that would
   * also stop every other part are thrown.
   */
  async #aside(prefix: SideStep, work: () => Promise<void>): Promise<string | null> {
    try {
      await work();
      return this.#note(prefix, null);
    } catch (error) {
      if (stopsAllSyncing(error)) throw error;
      return this.#note(prefix, sideProblem(prefix, error));
    }
  }

  async #uploadAudit(audit: AuditOutbox): Promise<void> {
    const { transport, onAuditDropped } = this.#options;
    const dropped = (reason: AuditDropReason, count: number) => {
      try {
        onAuditDropped?.(reason, count);
      } catch {
        // An error in the listener must not stop the upload.
      }
    };
    try {
      await uploadAudit(audit, events => transport.pushAudit(events), dropped);
      this.#note('AUDIT', null);
    } catch (error) {
      this.#note('AUDIT', sideProblem('AUDIT', error));
    }
  }

  /** Reports a problem when it begins or changes, but not each time it occurs again. */
  #note(prefix: SideStep, problem: string | null): string | null {
    if (problem !== null && problem !== this.#problems.get(prefix)) this.#events.problem(problem);
    this.#problems.set(prefix, problem);
    return problem;
  }
}

/**
 * Runs `work` for each item. If an item fails, continues with the next one, and throws the first error at the end. An error that
 * stops all syncing is thrown at once.
 */
async function throughAll<Item>(items: readonly Item[], work: (item: Item) => Promise<void>): Promise<void> {
  const failures: unknown[] = [];
  for (const item of items) {
    try {
      await work(item);
    } catch (error) {
      if (stopsAllSyncing(error)) throw error;
      failures.push(error);
    }
  }
  if (failures.length > 0) throw failures[0];
}
