import { Notice, UnopenedRecordName } from '@orvane/ui-kit';
import { useContext } from 'react';

/** Says which record wasn't opened because the current one couldn't be saved. Used in records that save automatically. */
export function UnopenedAfterFailedSaveNotice() {
  const name = useContext(UnopenedRecordName);
  return name !== null && <Notice tone="problem">{name} was not opened.</Notice>;
}
