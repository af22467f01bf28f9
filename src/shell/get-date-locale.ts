/**
 * Returns the locale for dates, from the computer's settings. A Linux computer without a language gets Indian dates, because it
 * would otherwise get American ones.
 */
export function getDateLocale(env: NodeJS.ProcessEnv = process.env, platform = process.platform): string {
  const set = env.LC_ALL || env.LC_TIME || env.LANG || 'C';
  return platform === 'linux' && /^(C|POSIX)(\.|$)/.test(set) ? 'en-IN' : Intl.DateTimeFormat().resolvedOptions().locale;
}
