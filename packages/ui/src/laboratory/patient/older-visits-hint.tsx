import type { PatientHistory } from '@orvane/application';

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
