import { IconButton, isFocusLost } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { ApproveIcon, RemoveIcon } from '../look/action-icons.tsx';

type EditRowActionsProps = {
  busy: boolean;
  /** What Save is called, where the row alone does not say it. */
  saveName?: string;
  canSave?: boolean;
  onSave: () => void;
  onCancel: () => void;
};

/** Save and Cancel of a row edited in its table. They take the focus into the row, and back to where it was opened. */
export function EditRowActions({ busy, saveName = 'Save', canSave = true, onSave, onCancel }: EditRowActionsProps) {
  const buttons = useRef<HTMLSpanElement>(null);
  // Read before the row is drawn: a button that turns off with it gives the keyboard up.
  const [opener] = useState(() => document.activeElement);

  useEffect(() => {
    const row = buttons.current?.closest('tr');
    const body = row?.parentElement;
    row?.querySelector<HTMLElement>('input, select, textarea')?.focus();
    const place = row && body ? [...body.children].indexOf(row) : -1;
    return () => {
      if (!isFocusLost()) return;
      // The button of the row itself has gone, and another one stands there.
      const isThere = opener?.isConnected && opener !== document.body;
      const reopener = isThere ? opener : body?.children[place]?.querySelector('button');
      // Whoever has scrolled on while it was saved must not click another record than they see.
      if (reopener instanceof HTMLElement) reopener.focus({ preventScroll: true });
    };
  }, [opener]);

  return (
    <span ref={buttons} className="inline-flex gap-1">
      <IconButton
        icon={<ApproveIcon />}
        label="Save"
        name={saveName}
        keys="Enter"
        collapse="always"
        variant="primary"
        disabled={busy || !canSave}
        onClick={onSave}
      />
      <IconButton icon={<RemoveIcon />} label="Cancel" keys="Escape" collapse="always" disabled={busy} onClick={onCancel} />
    </span>
  );
}
