// The application uses only this module of the package `undici`. The module has no type declarations of its own.
declare module 'undici/lib/dispatcher/agent.js' {
  const Agent: new () => NonNullable<RequestInit['dispatcher']>;
  export default Agent;
}
