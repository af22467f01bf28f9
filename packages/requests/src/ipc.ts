import { REQUESTS } from './requests.ts';

type Requests = typeof REQUESTS;

/** The name that each request carries on its way to the back end. */
export const IPC = Object.fromEntries(Object.entries(REQUESTS).map(([key, { channel }]) => [key, channel])) as {
  readonly [Key in keyof Requests]: string;
};

/** What the back end answers to every request; a refusal says nothing but its code. */
export type Answer<Data = unknown> = { ok: true; data?: Data } | { ok: false; code: string };
