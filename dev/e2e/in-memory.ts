import type { Page } from 'playwright-core';

/** Returns those of the texts that the page's scripts still have in memory, visible or not. */
export async function inMemory(page: Page, texts: readonly string[]): Promise<string[]> {
  const session = await page.context().newCDPSession(page);
  const parts: string[] = [];
  session.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => parts.push(chunk));
  await session.send('HeapProfiler.takeHeapSnapshot');
  await session.detach();
  const heap = parts.join('');
  return texts.filter(text => heap.includes(text));
}
