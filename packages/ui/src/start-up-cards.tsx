/*
 * Turns a start-up status that keeps the application closed into a card with instructions. The
 * status alone selects the card, and nothing here calls the server or keeps state, so the only way
 * on is to restart the app after following the advice.
 */
import type { StartupStatus } from '@orvane/requests';
import { CentredCard } from './access/centred-card.tsx';

/** The required fields of the configuration file, as a text for the user. Currently there is only one. */
export const CONFIG_FIELDS = 'serverUrl';

/**
 * Leaves out the two statuses that have no card here, so a caller must handle them before it
 * renders `StartUpCard`.
 */
type Refusal = Exclude<StartupStatus, { status: 'ready' | 'activation-needed' }>;

/** Explains why the application can't open yet, and what to do outside the application. */
export function StartUpCard({ startup }: { startup: Refusal }) {
  // There is no default case. A new status in `StartupStatus` needs its own case, or the function
  // ends without returning a card.
  switch (startup.status) {
    case 'setup-needed':
      return (
        <CentredCard title="Setup needed">
          <p>This computer has not been set up yet. Create or correct this file, then restart the app:</p>
          <code>{startup.configPath}</code>
          <p>It must be a JSON file with these fields: {CONFIG_FIELDS}.</p>
          {startup.problems.length > 0 && (
            <div>
              <p>Missing or not valid:</p>
              <ul>
                {startup.problems.map(problem => (
                  <li key={problem}>{problem}</li>
                ))}
              </ul>
            </div>
          )}
        </CentredCard>
      );
    case 'encryption-unavailable':
      return (
        <CentredCard title="Encryption is not available">
          <p>
            Patient data on this computer must be encrypted, and the secure storage that protects the encryption key cannot be
            used right now. The app will not start without it, and no patient data has been changed.
          </p>
          <p>Check that you are signed in to this computer’s user account, then restart the app.</p>
        </CentredCard>
      );
    case 'database-too-new':
      return (
        <CentredCard title="Update required">
          <p>The data on this computer was saved by a newer version of this app. Install the latest version.</p>
        </CentredCard>
      );
    // A full disk gets its own advice because the user can solve it alone. Any other code is shown
    // for support, and a null code appears as `UNKNOWN`, so there is always something to quote.
    case 'database-error': {
      const { code } = startup;
      return (
        <CentredCard title="The local database could not be opened">
          {code === 'DISK_FULL' ? (
            <p>The disk is full. Free some space, then restart the app.</p>
          ) : (
            <>
              <p>The app will not start until this is fixed, and it has not changed the file. Contact support with this code:</p>
              <code>{code ?? 'UNKNOWN'}</code>
            </>
          )}
        </CentredCard>
      );
    }
  }
}
