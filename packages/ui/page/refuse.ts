/** For a made-up answer that refuses the request with this code. */
export function refuse(code: string): never {
  throw new Error(code);
}
