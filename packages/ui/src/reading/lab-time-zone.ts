import { calendarDate } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { createContext, useContext } from 'react';
import { OWN_ZONE } from '../words/time-text.ts';
import { useAnswer } from './use-answer.ts';

type Reads = Pick<Bridge, 'counterLimits' | 'getSettings'>;

/** Whether the user is working at another lab than the one this computer belongs to. */
export const AwayContext = createContext(false);

/** The last known time zone of this computer's own lab. Pages use this value while the time zone is loaded again. */
const own = new WeakMap<Reads, string>();

/** The last known time zone of the lab that the user is working at. */
let current = OWN_ZONE;

/** Returns the lab's last known time zone, for texts that can't wait for `useLabTimeZone`. */
export const currentLabTimeZone = (): string => current;

/**
 * Returns today's date in the lab as `YYYY-MM-DD`, for forms that can't wait for `labToday`. It uses the lab's last known time
 * zone, because the computer's own time zone may be wrong.
 */
export const currentLabDay = (): string => calendarDate(new Date(), current);

/**
 * Returns the time zone of the lab that the user is working at. For this computer's own lab, the time zone is stored on this
 * computer. For another lab, it comes from the server.
 */
async function readLabTimeZone(api: Reads, away: boolean): Promise<string> {
  async function held() {
    const { timeZone } = await api.counterLimits();
    own.set(api, timeZone);
    return timeZone;
  }
  const onServer = async () => (await api.getSettings()).timeZone;
  const [first, second] = away ? [onServer, held] : [held, onServer];
  try {
    current = await first().catch(second);
    return current;
  } catch {
    return 'UTC';
  }
}

/** Returns the current day in the lab's time zone, `YYYY-MM-DD`. */
export const labToday = async (api: Reads, now = new Date(), away = false): Promise<string> =>
  calendarDate(now, await readLabTimeZone(api, away));

/** Returns the lab's time zone, or null while it loads. */
export function useLabTimeZone(api: Reads): string | null {
  const away = useContext(AwayContext);
  const { answer } = useAnswer(away ? 'away' : 'own', () => readLabTimeZone(api, away));
  return answer ?? (away ? null : (own.get(api) ?? null));
}
