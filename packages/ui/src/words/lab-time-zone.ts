import { calendarDate } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { createContext, useContext } from 'react';
import { useAnswer } from '../reading/use-answer.ts';
import { OWN_ZONE } from './time-text.ts';

type Reads = Pick<Bridge, 'counterLimits' | 'getSettings'>;

/** Whether the person acts for another lab than this computer's own. */
export const AwayContext = createContext(false);

/** This computer's own lab's, as read last: the next screen needn't wait for it. */
const own = new WeakMap<Reads, string>();

/** That of the lab acted for, as read last. */
let current = OWN_ZONE;

/**
 * Today, as YYYY-MM-DD, where a form needs it at once. It is the lab's: the server refuses a cost from the day before, and many
 * a new computer's clock is still set for another part of the world.
 */
export const localToday = (): string => calendarDate(new Date(), current);

/**
 * The time zone of the lab that the person acts for, never this computer's. What this computer holds tells its own lab's;
 * the server tells that of the lab acted for.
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

/** The lab's day, as YYYY-MM-DD. */
export const labToday = async (api: Reads, now = new Date(), away = false): Promise<string> =>
  calendarDate(now, await readLabTimeZone(api, away));

/** The lab's time zone for a screen; null until it is known. */
export function useLabTimeZone(api: Reads): string | null {
  const away = useContext(AwayContext);
  const { answer } = useAnswer(away ? 'away' : 'own', () => readLabTimeZone(api, away));
  return answer ?? (away ? null : (own.get(api) ?? null));
}
