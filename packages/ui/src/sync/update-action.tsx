import type { Bridge } from '@orvane/requests';
import { Button, type ButtonProps } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import { useAttempt } from '../saving/use-attempt.ts';
import type { OfferedUpdate, UpdateReading } from './use-update-status.ts';

type UpdateActionProps = {
  api: Pick<Bridge, 'downloadUpdate' | 'installUpdate' | 'quitForUpdate' | 'updateStatus'>;
  status: OfferedUpdate;
  refresh: UpdateReading['refresh'];
  where: 'banner' | 'notice';
  onLater?: () => void;
};

/** Shows the state of an available update, with a button for the next step. */
export function UpdateAction({ api, status, refresh, where, onLater }: UpdateActionProps) {
  const { appName, platform, version, state } = status;
  const { run, busy } = useAttempt({}, null);
  // Whether the user is being asked to confirm the installation of the update. This question is needed on Windows, because the
  // installation closes the application.
  const [isConfirming, setConfirming] = useState(false);

  /** Runs a step of the update, such as the download. Then reloads the update's status, which shows whether the step worked. */
  const take = (step: () => Promise<unknown>) => () => run(() => step().finally(refresh));
  const install = take(api.installUpdate);
  const download = take(async () => {
    const ended = api.downloadUpdate();
    refresh();
    await ended;
    if (platform !== 'mac') setConfirming(true);
    else if ((await api.updateStatus()).state === 'ready') await api.installUpdate();
  });

  const button = (label: string, onClick: ButtonProps['onClick'], variant: ButtonProps['variant'] = 'primary') => (
    <Button size="sm" variant={variant} disabled={busy} onClick={onClick}>
      {label}
    </Button>
  );
  switch (state) {
    case 'downloading':
      return (
        <Line>
          Downloading {appName} {version}… {Math.floor(status.progress * 100)}%
        </Line>
      );
    case 'failed':
      return (
        <Line actions={button('Try again', download)}>
          {status.failure === 'DAMAGED' ? 'The download was damaged. Try again.' : 'The download didn’t finish. Try again.'}
        </Line>
      );
    case 'opened':
      return (
        <Line actions={button(`Quit ${appName}`, take(api.quitForUpdate))}>
          Quit {appName}, then drag {appName} from the window that opened into Applications, replacing the old one, and open it
          again.
        </Line>
      );
    case 'ready':
      if (platform === 'mac') {
        return (
          <Line actions={button('Open the installer', install)}>
            {appName} {version} is downloaded.
          </Line>
        );
      }
      if (!isConfirming) {
        return (
          <Line actions={button('Install', () => setConfirming(true))}>
            {appName} {version} is ready to install.
          </Line>
        );
      }
      return (
        <Line
          actions={
            <>
              {button('Close and install', install)}
              {button('Cancel', () => setConfirming(false), 'text')}
            </>
          }
        >
          {appName} will close to install {version}. Everything you saved is kept.
        </Line>
      );
    default:
      return (
        <Line
          actions={
            <>
              {button('Download and install', download)}
              {onLater && !status.required && button('Later', onLater, 'text')}
            </>
          }
        >
          {offerText(status, where)}
        </Line>
      );
  }
}

/**
 * Returns the text that offers the update. The notice on the login page already says that an update is needed, so the text there
 * is shorter.
 */
function offerText({ appName, version, required }: OfferedUpdate, where: UpdateActionProps['where']): string {
  if (where === 'notice') return `${appName} ${version} is ready to download.`;
  if (required) return `This computer must be updated to sync. ${appName} ${version} is ready to download.`;
  return `${appName} ${version} is available.`;
}

const Line = ({ actions, children }: { actions?: ReactNode; children: ReactNode }) => (
  <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
    <span>{children}</span>
    {actions}
  </div>
);
