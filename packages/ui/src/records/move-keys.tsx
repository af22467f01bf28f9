import { KeyBar } from '@orvane/ui-kit';

/** Names the keys that go through a list of records. */
export const MoveKeys = () => <KeyBar label="List keys" keys={[{ key: '↑ ↓', text: 'Move' }]} />;
