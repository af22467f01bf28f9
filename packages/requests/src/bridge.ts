import type { REQUESTS, Request } from './requests.ts';

type Requests = typeof REQUESTS;

/** The window's only way to the back end: one function for each request. A refused one fails with its code as the message. */
export type Bridge = {
  [Key in keyof Requests as Requests[Key]['name']]: Requests[Key] extends Request<string, infer Args, unknown, infer Data>
    ? (...args: Args) => Promise<Data>
    : never;
};
