/** Refuses a request with this error code. For responses of the fake API. */
export function refuse(code: string): never {
  throw new Error(code);
}
