import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';

/**
 * Loads how much each client owes, and for how long. The keys of the map are client ids. Returns null until it is loaded. If a
 * reload fails, the old data stays.
 */
export function useClientDebtsByAge(api: Pick<Bridge, 'clientsOutstanding'>, loggedInOffline: boolean, round: number) {
  const read = async () => new Map((await api.clientsOutstanding()).map(line => [line.clientId, line]));
  return useAnswer(loggedInOffline ? null : 'ages', read, round).answer;
}
