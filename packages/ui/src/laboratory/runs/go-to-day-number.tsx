import { leadsAlong, TextField } from '@orvane/ui-kit';
import { useState } from 'react';

type GoToDayNumberProps = {
  /**
   * The text that this input field contains when it opens. Empty after Ctrl+G. Otherwise, the user typed it while a patient's
   * name in the grid had the focus.
   */
  typed: string;
  /**
   * Goes to the row with the typed day number, which is the invoice's number within its day. If no row matches, the field stays
   * open.
   */
  onGo: (typed: string) => void;
};

export function GoToDayNumber({ typed, onGo }: GoToDayNumberProps) {
  const [text, setText] = useState(typed);
  return (
    <TextField
      label="Go to day number"
      placeholder="7 or R2-7, then Enter"
      className="max-w-72"
      autoFocus
      value={text}
      onChange={event => setText(event.target.value)}
      onKeyDown={event => {
        // Tab and the arrow keys also go to the row, because users press them after a value.
        const goesToRow = event.key === 'Enter' || (text !== '' && !event.shiftKey && (event.key === 'Tab' || leadsAlong(event)));
        if (!goesToRow || event.ctrlKey || event.metaKey) return;
        event.preventDefault();
        // If no row is found, the next typed number replaces this one.
        event.currentTarget.select();
        onGo(text);
      }}
    />
  );
}
