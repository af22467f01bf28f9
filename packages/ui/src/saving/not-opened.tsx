import { Notice, Unopened } from '@orvane/ui-kit';
import { useContext } from 'react';

/** Says what a refused save has kept from opening, in a record that saves by itself. */
export function NotOpened() {
  const name = useContext(Unopened);
  return name !== null && <Notice tone="problem">{name} was not opened.</Notice>;
}
