/*
 * Two text fields report unsaved text to one `useLeaveGuard`, which is asked before another row
 * opens. Each editor reports with an object of its own, so the two can be told apart.
 */
import { Button, TextField } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import { type ReportDraft, reportTyping } from '../../../src/saving/unsaved-typing.ts';
import { useLeaveGuard } from '../../../src/saving/use-leave-guard.tsx';
import type { Scene, SceneLinks } from '../../scene.ts';

/** A page with two forms that can both contain unsaved text. */
function Screen({ shell, note }: SceneLinks) {
  const [row, setRow] = useState('Asha');
  const [reason, setReason] = useState(false);
  const { onDraft, guard, dialog } = useLeaveGuard(shell);
  // The row changes only inside the callback. The new `key` then replaces the editor and drops its
  // text, so this must not happen before the guard agrees.
  const open = (next: string) =>
    guard(() => {
      note('opened', next);
      setRow(next);
    });
  return (
    <div className="grid w-80 gap-3">
      <Button onClick={() => open('Ravi')}>Open Ravi</Button>
      <Button onClick={() => setReason(!reason)}>Reason</Button>
      <Editor key={row} label={`Name of ${row}`} onDraft={onDraft} />
      {reason && <Editor label="Reason" onDraft={onDraft} />}
      {dialog}
    </div>
  );
}

function Editor({ label, onDraft }: { label: string; onDraft: ReportDraft }) {
  // The state keeps one object for as long as the editor is mounted. A plain `{}` would be new on
  // each render and run the effect again each time.
  const [form] = useState(() => ({}));
  const [text, setText] = useState('');
  useEffect(() => {
    reportTyping(onDraft, form, text !== '');
    // Takes the report back when the editor goes away, for example when the reason is closed. It
    // also runs before each new report.
    return () => reportTyping(onDraft, form, false);
  }, [onDraft, form, text]);
  return <TextField label={label} value={text} onChange={event => setText(event.target.value)} />;
}

export const TwoEditors: Scene = {
  // The second button removes the screen without asking the guard, so the editors' cleanups run
  // even with text in them.
  shows(links) {
    const [shown, setShown] = useState(true);
    return (
      <>
        {shown && <Screen {...links} />}
        <Button onClick={() => setShown(false)}>Leave the screen</Button>
      </>
    );
  },
};
