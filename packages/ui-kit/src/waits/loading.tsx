import { Button } from '../buttons/button.tsx';
import { classes } from '../theme/classes.ts';
import { useLoadPhase } from './load-phase.ts';
import { RecordPlaceholder } from './record-placeholder.tsx';
import { Spinner } from './spinner.tsx';

/** Where a screen loads its data from: the lab's server, or this computer's own database. */
export type LoadSource = 'server' | 'computer';

export function slowText(from: LoadSource): string {
  return from === 'server'
    ? 'Still loading after 8 seconds. The server is slow; you can keep working.'
    : 'Still loading after 8 seconds. Something is wrong on this computer. Try again, or restart the app if it stays.';
}

type LoadSlowProps = { from: LoadSource; onRetry?: (() => void) | undefined; className?: string };

/** A message that loading takes long, with a button to try again if `onRetry` is given. */
export function LoadSlow({ from, onRetry, className }: LoadSlowProps) {
  return (
    <div
      role="status"
      className={classes(
        'flex flex-wrap items-center gap-x-3 gap-y-1.5 rounded-field bg-warn-tint px-3 py-2 text-small text-warn',
        className,
      )}
    >
      {slowText(from)}
      {onRetry && (
        <Button size="xs" onClick={onRetry}>
          Try again
        </Button>
      )}
    </div>
  );
}

export type LoadingProps = {
  from: LoadSource;
  shape?: 'line' | 'record';
  label?: string;
  onRetry?: () => void;
  className?: string;
};

/** A placeholder for the content of a screen or pane while it is loading. */
export function Loading({ from, shape = 'line', label = 'Loading…', onRetry, className }: LoadingProps) {
  const phase = useLoadPhase(true);
  if (phase === 'quiet') return null;
  return (
    <div className={classes('grid gap-3', className)}>
      {shape === 'line' ? (
        <p role="status" className="flex items-center gap-2 text-small text-muted">
          <Spinner />
          {label}
        </p>
      ) : (
        <>
          <p role="status" className="sr-only">
            {label}
          </p>
          <RecordPlaceholder />
        </>
      )}
      {phase === 'slow' && <LoadSlow from={from} onRetry={onRetry} />}
    </div>
  );
}
