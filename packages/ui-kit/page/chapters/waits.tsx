/*
 * Shows what stands on the screen while data is awaited: the phase of a wait, the loading shapes,
 * the words for a slow answer, a record placeholder and hints. Nothing is really read; buttons
 * start and end each wait by setting state.
 */
import { useState } from 'react';
import { Button, DataTable, Hint, Loading, LoadSlow, RecordPlaceholder, useLoadPhase } from '../../src/index.ts';
import { Reported, Specimen } from '../specimen.tsx';

export function Waits() {
  return (
    <>
      <Clock />
      <LoadingStates />
      <Specimen name="Slow words" className="grid gap-3">
        <LoadSlow from="server" />
        <LoadSlow from="computer" onRetry={() => {}} />
      </Specimen>
      <Specimen name="Record placeholder" className="max-w-xl">
        <RecordPlaceholder />
      </Specimen>
      <Hints />
    </>
  );
}

function Clock() {
  // Drives the phase text and the table together, so the two can be compared during one wait. The
  // table gets false or an object that names the source, and its rows stay empty after the answer.
  const [loading, setLoading] = useState(false);
  const phase = useLoadPhase(loading);
  return (
    <Specimen name="Wait clock" className="flex items-center gap-3">
      <Button onClick={() => setLoading(true)}>Read</Button>
      <Button onClick={() => setLoading(false)}>Answer</Button>
      <span role="status">{phase}</span>
      <div className="w-96">
        <DataTable
          label="Invoices read"
          columns={[{ key: 'name', header: 'Name', cell: (row: string) => row }]}
          rows={[]}
          rowKey={row => row}
          loading={loading && { from: 'server' }}
          fill={false}
        />
      </div>
    </Specimen>
  );
}

function LoadingStates() {
  // Also the key of Loading, so going from line to record mounts a fresh one and the first wait
  // leaves nothing behind. Null removes it.
  const [shape, setShape] = useState<'line' | 'record' | null>(null);
  const [calls, setCalls] = useState<string[]>([]);
  return (
    <Specimen name="Loading" className="grid max-w-xl justify-items-start gap-3">
      <div className="flex gap-2">
        <Button onClick={() => setShape('line')}>Line</Button>
        <Button onClick={() => setShape('record')}>Record</Button>
        <Button onClick={() => setShape(null)}>Done</Button>
      </div>
      <Reported calls={calls} />
      {shape && (
        <Loading key={shape} from="computer" shape={shape} onRetry={() => setCalls([...calls, 'again'])} className="w-full" />
      )}
    </Specimen>
  );
}

function Hints() {
  // The same text is used in the normal flow and in a corner fixed to the window, where there is
  // little room around the hint.
  const words = 'The price that a client without a rate list pays. Changing it leaves saved invoices as they are.';
  return (
    <Specimen name="Hints" className="flex h-24 items-start justify-between">
      <span>
        List price <Hint label="List price">{words}</Hint>
      </span>
      <span className="fixed right-1 bottom-1 z-2">
        Corner <Hint label="Corner">{words}</Hint>
      </span>
    </Specimen>
  );
}
