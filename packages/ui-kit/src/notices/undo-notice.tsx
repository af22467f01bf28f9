import { Button } from '../buttons/button.tsx';

export type UndoNoticeProps = { text: string; onUndo: () => void; busy?: boolean; onDismiss: () => void };

/** Says what was just done, with a button to undo it. The notice stays until the screen removes it. */
export function UndoNotice({ text, onUndo, busy = false, onDismiss }: UndoNoticeProps) {
  return (
    <div role="status" className="flex items-center gap-2 rounded-field bg-accent-tint py-1 pr-1.5 pl-3 text-small text-ink">
      {text}
      <Button variant="text" size="xs" disabled={busy} onClick={onUndo} className="font-semibold">
        Undo
      </Button>
      <button
        type="button"
        aria-label="Dismiss"
        title="Dismiss"
        onClick={onDismiss}
        className="ml-auto grid size-6 place-items-center rounded-full text-lead text-muted hover:bg-paper hover:text-ink"
      >
        <span aria-hidden="true">×</span>
      </button>
    </div>
  );
}
