import { Notice, Unopened } from '@orvane/ui-kit';
import { useContext } from 'react';

/** In a record that saves automatically: says what wasn't opened because a save was refused. */
export function NotOpened() {
  const name = useContext(Unopened);
  return name !== null && <Notice tone="problem">{name} was not opened.</Notice>;
}
