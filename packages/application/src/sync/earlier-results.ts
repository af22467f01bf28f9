import type { SyncStore } from './sync-store.ts';
import type { SyncTransport } from './sync-transport.ts';

/** Brings a returning patient's earlier results here, as far as the server can be reached; answers whether it did. */
export async function bringEarlierResults(
  { store, transport }: { store: SyncStore; transport: SyncTransport },
  patientId: string,
): Promise<boolean> {
  try {
    const { results } = await transport.fetchEarlierResults(patientId);
    await store.saveEarlierResults(patientId, results);
    return true;
  } catch {
    return false;
  }
}
