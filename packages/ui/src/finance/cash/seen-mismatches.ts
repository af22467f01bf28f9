// When each person last read a drawer's ledger on this computer. Without it no count is marked as new, and nothing else is lost.

const seenKey = (viewerId: string) => `cash-mismatches-seen:${viewerId}`;

/** In milliseconds. */
export function readSeen(viewerId: string): number | null {
  try {
    const seen = Date.parse(localStorage.getItem(seenKey(viewerId)) ?? '');
    return Number.isNaN(seen) ? null : seen;
  } catch {
    return null;
  }
}

export function writeSeen(viewerId: string): void {
  try {
    localStorage.setItem(seenKey(viewerId), new Date().toISOString());
  } catch {
    // A full or forbidden storage only takes the marks away.
  }
}
