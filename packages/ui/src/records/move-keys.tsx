/*
 * Hints that the up and down arrows move through a list.
 */
import { KeyBar } from '@orvane/ui-kit';

export const MoveKeys = () => <KeyBar label="List keys" keys={[{ key: '↑ ↓', text: 'Move' }]} />;
