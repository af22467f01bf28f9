/** How the computer writes dates. One that is set to no language at all would pass for an American one. */
export function ownLocale(env: NodeJS.ProcessEnv = process.env, platform = process.platform): string {
  const set = env.LC_ALL || env.LC_TIME || env.LANG || 'C';
  return platform === 'linux' && /^(C|POSIX)(\.|$)/.test(set) ? 'en-IN' : Intl.DateTimeFormat().resolvedOptions().locale;
}
