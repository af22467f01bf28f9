import { DomainError } from '@orvane/domain';
import type { Answer, Channel } from '../../shared/index.ts';
import type { Desktop, WindowRequest } from '../../shell/index.ts';
import { kindOf, type Log } from '../log.ts';

/** Answers one channel. It never fails: every refusal is an answer with a code. */
export type Handler = (payload: unknown) => Promise<Answer>;
export type HandlerTable = Readonly<Record<Channel, Handler>>;

/** A code that may be shown; anything else could be a message in disguise. */
export const SAFE_CODE = /^[A-Z][A-Z0-9_]*$/;

/** Only the window's own page is heard; whoever else sends a request is turned away before its payload is read. */
export function registerIpcHandlers(
  desktop: Pick<Desktop, 'onRequest'>,
  handlers: HandlerTable,
  isTrusted: (sender: WindowRequest['sender']) => boolean,
): void {
  desktop.onRequest(async ({ channel, payload, sender }) => {
    if (!isTrusted(sender)) return refuse('FORBIDDEN');
    return isChannel(channel, handlers) ? handlers[channel](payload) : refuse('INVALID_REQUEST');
  });
}

const isChannel = (channel: string, handlers: HandlerTable): channel is Channel => Object.hasOwn(handlers, channel);

export const refuse = (code: string): Answer => ({ ok: false, code });

/** Runs a channel's work and turns its outcome into the answer. A failure's message stays here: it may name a patient. */
export async function safely<Data>(channel: Channel, log: Log, work: () => Data | Promise<Data>): Promise<Answer<Data>> {
  try {
    return { ok: true, data: await work() };
  } catch (error) {
    if (error instanceof DomainError && SAFE_CODE.test(error.code)) return { ok: false, code: error.code };
    log.error(`A request on ${channel} failed (${kindOf(error)}).`);
    return { ok: false, code: 'INTERNAL' };
  }
}
