/*
 * Shows a button that opens the confirmation dialog, with a fake API that accepts only "1234".
 */
import { Button } from '@orvane/ui-kit';
import { useState } from 'react';
import { ConfirmDialog } from '../../../src/access/confirm-dialog.tsx';
import type { Scene } from '../../scene.ts';

export const CancelInvoice: Scene = {
  answers: { confirmSensitive: secret => secret === '1234' },
  shows({ api, note }) {
    const [open, setOpen] = useState(false);
    return (
      <div>
        <Button onClick={() => setOpen(true)}>Cancel invoice</Button>
        <ConfirmDialog
          open={open}
          api={api}
          title="Cancel invoice R1-081126-1432-007"
          message="Enter your password or PIN to cancel this invoice."
          onResult={confirmed => {
            // Records the result whether or not it was confirmed, and then closes the dialog
            // through the state that `open` reads.
            note('result', confirmed);
            setOpen(false);
          }}
        />
      </div>
    );
  },
};
