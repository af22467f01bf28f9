import type { REQUESTS, Request } from './requests.ts';

type Requests = typeof REQUESTS;

/**
 * The functions by which the window sends requests to the back end. If a request fails, its promise rejects with an error whose
 * message is the error code.
 */
export type Bridge = {
  [Key in keyof Requests as Requests[Key]['name']]: Requests[Key] extends Request<string, infer Args, unknown, infer Data>
    ? (...args: Args) => Promise<Data>
    : never;
};
