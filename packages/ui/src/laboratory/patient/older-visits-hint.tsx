import type { PatientHistory } from '@orvane/application';
import { count } from '../../words/count.ts';

/** Says that the patient has older visits that aren't on this computer. `olderOnServer` is null if this isn't known. */
export function OlderVisitsHint({ olderOnServer }: Pick<PatientHistory, 'olderOnServer'>) {
  if (olderOnServer === false) return null;
  return (
    <p className="text-small text-muted">
      {olderOnServer
        ? 'Older visits are on the server; this computer holds the ones listed here.'
        : 'Older visits may be on the server.'}
    </p>
  );
}

/** Formats the number of visits on this computer. The patient may have more visits on the server. */
export const visitCountText = (visits: number, olderOnServer: PatientHistory['olderOnServer']): string =>
  `${count(visits, 'visit', 'visits')}${olderOnServer === false ? '' : ' on this computer'}`;
