import { Notice, UnopenedRecordName } from '@orvane/ui-kit';
import { useContext } from 'react';

/** In a record that saves automatically: says what wasn't opened because a save was refused. */
export function NotOpened() {
  const name = useContext(UnopenedRecordName);
  return name !== null && <Notice tone="problem">{name} was not opened.</Notice>;
}
