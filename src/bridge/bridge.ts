import { type Answer, type Bridge, REQUESTS } from '@orvane/requests';

export type SendRequest = (channel: string, payload?: unknown) => Promise<Answer>;

export function createBridge(send: SendRequest): Readonly<Bridge> {
  async function call(channel: string, payload: unknown): Promise<unknown> {
    const answer = await send(channel, payload);
    if (!answer.ok) throw new Error(answer.code);
    return answer.data;
  }

  const functions = Object.values(REQUESTS).map(({ channel, name, payload }) => {
    // The request functions take different arguments, so their types are widened here. The back end checks every payload.
    const payloadOf = payload as (...args: unknown[]) => unknown;
    return [name, async (...args: unknown[]) => call(channel, payloadOf(...args))];
  });
  return Object.freeze(Object.fromEntries(functions)) as Readonly<Bridge>;
}
