import type { LabComputerActivationCodeResponse } from '@orvane/contracts';
import { Button, Dialog, FormFoot, Notice, useIsPressSeen } from '@orvane/ui-kit';
import { type MouseEvent, useRef, useState } from 'react';
import { expiryText } from '../../words/date-texts.ts';
import { SecretShownOnce } from '../secret-shown-once.tsx';

type CodeDialogProps = {
  code: LabComputerActivationCodeResponse | null;
  /** Closes the dialog and removes the activation code from memory. The code can't be shown again. */
  onClose: () => void;
};

export function CodeDialog({ code, onClose }: CodeDialogProps) {
  const isSeen = useIsPressSeen(code);
  return code && <ShownCode code={code} onClose={onClose} onDone={press => isSeen(press) && onClose()} />;
}

type ShownCodeProps = {
  code: LabComputerActivationCodeResponse;
  onClose: () => void;
  onDone: (press: MouseEvent) => void;
};

type Copying = 'not yet' | 'copied' | 'refused';

function ShownCode({ code: { code, expiresAt }, onClose, onDone }: ShownCodeProps) {
  const text = useRef<HTMLParagraphElement>(null);
  const [copying, setCopying] = useState<Copying>('not yet');
  const isCopied = copying === 'copied';

  return (
    // Esc closes this dialog only after the code was copied, because the code is shown only once.
    <Dialog open title="Activation code" onClose={onClose} dismissible={isCopied}>
      <div className="grid gap-4">
        <SecretShownOnce ref={text} label="Activation code" spaced>
          {code}
        </SecretShownOnce>
        <p>Works until {expiryText(expiresAt)}, on one computer.</p>
        <Notice>This code is shown only once. Copy it or write it down now, then enter it on the new computer.</Notice>
        {isCopied && <Notice>Copied</Notice>}
        {copying === 'refused' && <Notice tone="problem">Couldn’t copy. Select the code and copy it.</Notice>}
        <FormFoot>
          <Button size="sm" onClick={() => setCopying(copy(text.current) ? 'copied' : 'refused')}>
            Copy code
          </Button>
          <Button size="sm" variant="primary" onClick={onDone}>
            Done
          </Button>
        </FormFoot>
      </div>
    </Dialog>
  );
}

/** Copies the text by selecting it, since the window isn't allowed to use the Clipboard API. */
function copy(text: HTMLElement | null): boolean {
  if (text) window.getSelection()?.selectAllChildren(text);
  return document.execCommand('copy');
}
