import type { LabComputerActivationCodeResponse } from '@orvane/contracts';
import { Button, Dialog, FormFoot, Notice } from '@orvane/ui-kit';
import { useRef, useState } from 'react';
import { expiryText } from '../../words/date-texts.ts';
import { SecretText } from '../secret-text.tsx';

type CodeDialogProps = {
  code: LabComputerActivationCodeResponse | null;
  /** Forgets it: nothing shows it again. */
  onClose: () => void;
};

export const CodeDialog = ({ code, onClose }: CodeDialogProps) => code && <ShownCode code={code} onClose={onClose} />;

type Copying = 'not yet' | 'copied' | 'refused';

function ShownCode({ code: { code, expiresAt }, onClose }: { code: LabComputerActivationCodeResponse; onClose: () => void }) {
  const text = useRef<HTMLParagraphElement>(null);
  const [copying, setCopying] = useState<Copying>('not yet');
  const isCopied = copying === 'copied';

  return (
    // A slip on Esc would lose the code; whoever wrote it down presses Done.
    <Dialog open title="Activation code" onClose={onClose} dismissible={isCopied}>
      <div className="grid gap-4">
        <SecretText ref={text} label="Activation code" spaced>
          {code}
        </SecretText>
        <p>Works until {expiryText(expiresAt)}, on one computer.</p>
        <Notice>This code is shown only once. Copy it or write it down now, then enter it on the new computer.</Notice>
        {isCopied && <Notice>Copied</Notice>}
        {copying === 'refused' && <Notice tone="problem">Couldn’t copy. Select the code and copy it.</Notice>}
        <FormFoot>
          <Button size="sm" onClick={() => setCopying(copy(text.current) ? 'copied' : 'refused')}>
            Copy code
          </Button>
          <Button size="sm" variant="primary" onClick={onClose}>
            Done
          </Button>
        </FormFoot>
      </div>
    </Dialog>
  );
}

/** As Ctrl+C would: the window grants no page the clipboard itself. */
function copy(text: HTMLElement | null): boolean {
  if (text) window.getSelection()?.selectAllChildren(text);
  return document.execCommand('copy');
}
