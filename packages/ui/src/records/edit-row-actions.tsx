import { IconButton, isFocusLost } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { ApproveIcon, RemoveIcon } from '../look/action-icons.tsx';

type EditRowActionsProps = {
  busy: boolean;
  /** The accessible name of the Save button, if "Save" alone would be unclear. */
  saveName?: string;
  canSave?: boolean;
  onSave: () => void;
  onCancel: () => void;
};

/**
 * The Save and Cancel buttons of a table row that is being edited. When they appear, the row's first field gets the focus. When
 * editing ends, the focus returns to the button that started it.
 */
export function EditRowActions({ busy, saveName = 'Save', canSave = true, onSave, onCancel }: EditRowActionsProps) {
  const buttons = useRef<HTMLSpanElement>(null);
  // The button that opened this row. It is read during the first render, because it may lose the focus afterwards.
  const [opener] = useState(() => document.activeElement);

  useEffect(() => {
    const row = buttons.current?.closest('tr');
    const body = row?.parentElement;
    row?.querySelector<HTMLElement>('input, select, textarea')?.focus();
    const place = row && body ? [...body.children].indexOf(row) : -1;
    return () => {
      if (!isFocusLost()) return;
      // If the row's edit button was replaced, the new button at the same position gets the focus.
      const isThere = opener?.isConnected && opener !== document.body;
      const reopener = isThere ? opener : body?.children[place]?.querySelector('button');
      // Prevents scrolling. The user may have scrolled on during the save, and their next click must hit the record that they
      // see.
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
