import { REQUESTS } from './requests.ts';

type Requests = typeof REQUESTS;

/** The channel of each request, by which the back end finds its handler. */
export const IPC = Object.fromEntries(Object.entries(REQUESTS).map(([key, { channel }]) => [key, channel])) as {
  readonly [Key in keyof Requests]: string;
};

/** The back end's response to any request. A refusal contains only a code. */
export type Answer<Data = unknown> = { ok: true; data?: Data } | { ok: false; code: string };
