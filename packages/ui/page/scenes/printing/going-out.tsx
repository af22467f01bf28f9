// The questions shown after a report was printed or sent.
import { Button } from '@orvane/ui-kit';
import { useState } from 'react';
import { PrintedQuestion } from '../../../src/printing/printed-question.tsx';
import { SendDialog } from '../../../src/printing/send-dialog.tsx';
import type { Scene, SceneLinks } from '../../scene.ts';

/**
 * Waits for the server's confirmation before it notes "printed", so a failed request leaves no
 * such note. `onNotPrinted` is optional: `Printed` leaves it out and the question stays.
 */
function Question({ api, note, onNotPrinted }: SceneLinks & { onNotPrinted?: () => void }) {
  return (
    <PrintedQuestion
      what="the report of R1-007"
      isInViewer
      onPrinted={async () => {
        await api.confirmPrinted({ confirmId: 'print' });
        note('printed');
      }}
      onNotPrinted={() => {
        note('not printed');
        onNotPrinted?.();
      }}
    />
  );
}
export const Printed: Scene = { answers: { confirmPrinted: undefined }, shows: Question };

export const Printing: Scene = {
  // Only the answer "not printed" takes the question away again. The next click on Print then
  // mounts a fresh one.
  shows: function Printing(links) {
    const [asks, setAsks] = useState(false);
    return (
      <>
        <Button onClick={() => setAsks(true)}>Print</Button>
        {asks && <Question {...links} onNotPrinted={() => setAsks(false)} />}
      </>
    );
  },
};

/**
 * Returns a component with the phone number fixed. What `onSend` resolves to comes from `ANSWERS`,
 * and `onSent` must confirm it with the server before "sent" is noted. Once closed, the dialog
 * does not come back.
 */
const sending = (phone: string | null) =>
  function Sending({ api, note }: SceneLinks) {
    const [shown, setShown] = useState(true);
    if (!shown) return <p>Closed</p>;
    return (
      <SendDialog
        phone={phone}
        what="invoice R1-081126-0900-007"
        onSend={number => api.sendPatientInvoice('invoice', number)}
        onSent={async opened => {
          await api.confirmSent(opened);
          note('sent');
        }}
        onClose={() => setShown(false)}
        onDraft={hasDraft => note('draft', hasDraft)}
      />
    );
  };

const ANSWERS: Scene['answers'] = {
  // Returns the number that the dialog passed, so the result shows any change made to it before
  // sending.
  sendPatientInvoice: (_, phone) => ({ confirmId: 'chat', phone }),
  confirmSent: undefined,
};
export const Send: Scene = { answers: ANSWERS, shows: sending('+91 98470-12345') };
/**
 * A number is passed here too, not `null`. It differs from the one in `Send` only in its form.
 */
export const SendWithoutNumber: Scene = { answers: ANSWERS, shows: sending('0484 2345678') };
