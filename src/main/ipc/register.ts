import type { Answer } from '@orvane/requests';
import type { Desktop, WindowRequest } from '../../shell/index.ts';

/** Handles the requests of one channel. It never throws: a refusal is a response with an error code. */
export type Handler = (payload: unknown) => Promise<Answer>;
export type HandlerTable = Readonly<Record<string, Handler>>;

/** Registers the handlers for the window's requests. Requests from anywhere else are refused before their payload is read. */
export function registerIpcHandlers(
  desktop: Pick<Desktop, 'onRequest'>,
  handlers: HandlerTable,
  isTrusted: (sender: WindowRequest['sender']) => boolean,
): void {
  desktop.onRequest(async ({ channel, payload, sender }) => {
    if (!isTrusted(sender)) return refusedAnswer('FORBIDDEN');
    const handler = typeof channel === 'string' && Object.hasOwn(handlers, channel) ? handlers[channel] : undefined;
    return handler ? handler(payload) : refusedAnswer('INVALID_REQUEST');
  });
}

export const refusedAnswer = (code: string): Answer<never> => ({ ok: false, code });
