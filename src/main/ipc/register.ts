import type { Answer, Channel } from '../../shared/index.ts';
import type { Desktop, WindowRequest } from '../../shell/index.ts';

/** Answers one channel. It never fails: every refusal is an answer with a code. */
export type Handler = (payload: unknown) => Promise<Answer>;
export type HandlerTable = Readonly<Record<Channel, Handler>>;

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
