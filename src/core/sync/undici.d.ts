// This module of the package `undici` has no type declarations of its own.
declare module 'undici/lib/dispatcher/agent.js' {
  const Agent: new () => NonNullable<RequestInit['dispatcher']>;
  export default Agent;
}
