import type { VoucherEntry } from '@orvane/application';
import { IconButton, Pill, RowMenu } from '@orvane/ui-kit';
import { EditIcon, FlagIcon } from '../../look/action-icons.tsx';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { voidedText } from './ledger-cells.tsx';

type EntryActionsProps = {
  entry: VoucherEntry;
  hasFlag: boolean;
  /** Whether the categories, vendors and payment modes for the correction form have loaded. */
  canCorrect: boolean;
  onFlags: () => void;
  onCorrect: () => void;
  onVoid: () => void;
};

/** The buttons for an entry that is stored on this computer. */
export function EntryActions({ entry, hasFlag, canCorrect, onFlags, onCorrect, onVoid }: EntryActionsProps) {
  const name = joinWithDots(entry.categoryName, entry.payee);
  return (
    <div className="flex min-w-0 items-center justify-end gap-1">
      {hasFlag && <IconButton icon={<FlagIcon />} label="Flags" name={`Flags on ${name}`} collapse="always" onClick={onFlags} />}
      {entry.void ? (
        // The text stays on one line, so that the rows below don't move.
        <span title={voidedText(entry.void.reason)} className="flex min-w-0 shrink-99 *:truncate">
          <Pill>{voidedText(entry.void.reason)}</Pill>
        </span>
      ) : (
        <>
          {canCorrect && (
            <IconButton icon={<EditIcon />} label="Correct" name={`Correct ${name}`} collapse="always" onClick={onCorrect} />
          )}
          <RowMenu label={`More actions for ${entry.payee}`} items={[{ label: 'Void', onSelect: onVoid }]} />
        </>
      )}
    </div>
  );
}
