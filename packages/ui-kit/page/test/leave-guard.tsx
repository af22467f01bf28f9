/*
 * Mounts a page on which two editors share one leave guard. Each editor tells `reportTyping`
 * whether it holds text, and what the guard then passes to `reportDraft` is logged as "unsaved" or
 * "saved". `Shell` owns the log, so the calls stay visible after the screen is removed.
 */
import '../page.css';
import { reportTyping, useLeaveGuard } from '@orvane/ui/access';
import { StrictMode, useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { Button, TextField } from '../../src/index.ts';
import { Reported } from '../specimen.tsx';

/** Two editors on one screen, as a record's form and a dialog's reason are. */
function Screen({ report, log }: { report: (hasDraft: boolean) => void; log: (call: string) => void }) {
  const [row, setRow] = useState('Asha');
  const [reason, setReason] = useState(false);
  const { onDraft, guard, dialog } = useLeaveGuard({ reportDraft: report });
  const open = (next: string) =>
    guard(() => {
      log(`opened ${next}`);
      // The row is the first editor's key, so a new row mounts a fresh editor with no text.
      setRow(next);
    });
  return (
    <div className="grid w-80 gap-3 p-4">
      <Button onClick={() => open('Ravi')}>Open Ravi</Button>
      <Button onClick={() => setReason(!reason)}>Reason</Button>
      <Editor key={row} label={`Name of ${row}`} onDraft={onDraft} />
      {reason && <Editor label="Reason" onDraft={onDraft} />}
      {dialog}
    </div>
  );
}

function Editor({ label, onDraft }: { label: string; onDraft: (hasDraft: boolean) => void }) {
  // One object per mounted editor, the same on each render. A new one each time would rerun the
  // effect below.
  const [form] = useState(() => ({}));
  const [text, setText] = useState('');
  useEffect(() => {
    reportTyping(onDraft, form, text !== '');
    // Runs before each new report and on unmounting, so an editor that goes away leaves no draft
    // behind.
    return () => reportTyping(onDraft, form, false);
  }, [onDraft, form, text]);
  return <TextField label={label} value={text} onChange={event => setText(event.target.value)} />;
}

function Shell() {
  const [calls, setCalls] = useState<string[]>([]);
  const [shown, setShown] = useState(true);
  const [log] = useState(() => (call: string) => setCalls(before => [...before, call]));
  const [report] = useState(() => (hasDraft: boolean) => log(hasDraft ? 'unsaved' : 'saved'));
  return (
    <>
      {shown && <Screen report={report} log={log} />}
      <Button onClick={() => setShown(false)}>Leave the screen</Button>
      <Reported calls={calls} />
    </>
  );
}

createRoot(document.getElementById('page') as HTMLElement).render(
  <StrictMode>
    <Shell />
  </StrictMode>,
);
