import { expect, test } from 'vitest';
import { EarlierResultsFetcher } from './earlier-results.ts';
import type { SyncStore } from './sync-store.ts';
import type { SyncTransport } from './sync-transport.ts';

test('patients whose requests always fail don’t keep others waiting forever', async () => {
  const missing = new Set(['bad 1', 'bad 2', 'bad 3', 'bad 4', 'good']);
  let now = Date.parse('2026-11-08T09:00:00Z');
  const fetcher = new EarlierResultsFetcher({
    store: {
      markClosedInvoices: async () => {},
      patientsWithoutEarlierResults: async (limit: number) => [...missing].slice(0, limit),
      saveEarlierResults: async (patientId: string) => void missing.delete(patientId),
    } as Partial<SyncStore> as SyncStore,
    transport: {
      fetchEarlierResults: async (patientId: string) => {
        if (patientId !== 'good') throw new Error('Refused');
        return { results: [] };
      },
    } as Partial<SyncTransport> as SyncTransport,
    clock: { now: () => new Date(now) },
  });
  for (let sync = 0; sync < 5; sync++) {
    await fetcher.fetchMissing(() => false);
    now += 30_000;
  }
  expect(missing).not.toContain('good');
});
