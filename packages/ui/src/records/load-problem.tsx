/*
 * Shows a load error beside a button that tries again, and draws nothing while `problem` is null.
 */
import { Button, Notice } from '@orvane/ui-kit';

export type LoadProblemProps = { problem: string | null; onRetry: () => void };

export function LoadProblem({ problem, onRetry }: LoadProblemProps) {
  if (problem === null) return null;
  // `onRetry` is called without the click event.
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <Notice tone="problem">{problem}</Notice>
      <Button size="sm" onClick={() => onRetry()}>
        Try again
      </Button>
    </div>
  );
}
