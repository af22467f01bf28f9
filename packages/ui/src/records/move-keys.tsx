import { KeyBar } from '@orvane/ui-kit';

/** A hint that the arrow keys move through the list. */
export const MoveKeys = () => <KeyBar label="List keys" keys={[{ key: '↑ ↓', text: 'Move' }]} />;
