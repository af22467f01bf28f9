import type { Bridge } from '../../../../../src/shared/index.ts';
import type { ListedClient } from './client-list.ts';

/** A client as the server has it now: another computer may have changed its terms since it was listed here. */
export async function readHeldClient(api: Pick<Bridge, 'getClientsSetup'>, id: string): Promise<ListedClient> {
  const held = (await api.getClientsSetup()).clients.find(one => one.id === id);
  if (!held) throw new Error('NOT_FOUND');
  return held;
}
