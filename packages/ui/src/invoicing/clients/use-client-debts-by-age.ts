import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';

/** Loads what each client owes and for how long, by client id. Returns null until the data is loaded. */
export function useClientDebtsByAge(api: Pick<Bridge, 'clientsOutstanding'>, loggedInOffline: boolean, round: number) {
  const read = async () => new Map((await api.clientsOutstanding()).map(line => [line.clientId, line]));
  return useAnswer(loggedInOffline ? null : 'ages', read, round).answer;
}
