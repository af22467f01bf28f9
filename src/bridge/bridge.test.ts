import { expect, it, vi } from 'vitest';
import { createBridge } from './bridge.ts';

it('gives back what the back end answers', async () => {
  const request = vi.fn(async () => ({ ok: true, data: { status: 'database-too-new' } }) as const);
  await expect(createBridge(request).startup()).resolves.toEqual({ status: 'database-too-new' });
  expect(request).toHaveBeenCalledExactlyOnceWith('computers:startup', undefined);
});

it('fails with nothing but the code of a refusal', async () => {
  const refused = createBridge(async () => ({ ok: false, code: 'NOT_READY' })).startup();
  await expect(refused).rejects.toThrow(/^NOT_READY$/);
});
