import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';

/** What each client owes by age, by the client's id; null until it was read. A failed reading keeps what was read before. */
export function useOutstanding(api: Pick<Bridge, 'clientsOutstanding'>, loggedInOffline: boolean, round: number) {
  const read = async () => new Map((await api.clientsOutstanding()).map(line => [line.clientId, line]));
  return useAnswer(loggedInOffline ? null : 'ages', read, round).answer;
}
