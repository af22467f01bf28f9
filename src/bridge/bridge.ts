import { type Answer, type Bridge, type Channel, IPC } from '../shared/index.ts';

/** Sends one request and waits for its answer; without a payload, none is sent. */
export type Request = (channel: Channel, payload?: unknown) => Promise<Answer>;

export function createBridge(request: Request): Readonly<Bridge> {
  async function call<Data>(channel: Channel, payload?: unknown): Promise<Data> {
    const answer = (await request(channel, payload)) as Answer<Data>;
    if (!answer.ok) throw new Error(answer.code);
    return answer.data as Data;
  }

  return Object.freeze({
    startup: () => call(IPC.startup),
  } satisfies Bridge);
}
