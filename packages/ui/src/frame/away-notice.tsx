/*
 * Shows a status line with the names of the lab being viewed and of this computer's own lab, and a
 * button to go back. It holds no state: the caller decides when it appears and does the switch in
 * `onGoBack`.
 */
import type { LabChoice } from '@orvane/contracts';
import { Button } from '@orvane/ui-kit';

type AwayNoticeProps = {
  labs: readonly LabChoice[];
  actingLabId: string | null;
  homeLabId: string | null;
  onGoBack: (homeLabId: string) => void;
};

/** A notice that the pages show another lab than the one this computer belongs to. */
export function AwayNotice({ labs, actingLabId, homeLabId, onGoBack }: AwayNoticeProps) {
  // Gives undefined for an id that isn't in `labs`, so each use has its own fallback words. An
  // unlisted home lab, for example, gives "Back to its own lab".
  const nameOf = (labId: string | null) => labs.find(({ id }) => id === labId)?.name;
  const home = nameOf(homeLabId) ?? 'its own lab';
  return (
    <div
      role="status"
      aria-label="Looking at another lab"
      className="flex shrink-0 flex-wrap items-center gap-x-3 gap-y-1.5 border-b bg-info-tint px-4 py-2 text-small text-info"
    >
      <p className="min-w-0 flex-1 basis-96">
        <strong>Looking at {nameOf(actingLabId) ?? 'another lab'}, online.</strong> This computer belongs to {home}: its invoices,
        lab work and cash stay here, and show when you go back.
      </p>
      {homeLabId && (
        <Button size="sm" onClick={() => onGoBack(homeLabId)}>
          Back to {home}
        </Button>
      )}
    </div>
  );
}
