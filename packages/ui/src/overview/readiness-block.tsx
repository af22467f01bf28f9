import type { Bridge } from '@orvane/requests';
import { Button, useLoadPhase } from '@orvane/ui-kit';
import { type Readiness, readReadiness } from '../admin/readiness.ts';
import { ReadinessBar } from '../admin/readiness-bar.tsx';
import type { ShellLink } from '../menu/shell-link.ts';
import { Block } from './block.tsx';
import { useBlock } from './use-block.ts';

const STEPS_SHOWN = 3;

/** Shows a new lab's remaining setup steps. Hidden once the lab is ready or the user has dismissed the list. */
export function ReadinessBlock({ api, shell }: { api: Bridge; shell: ShellLink }) {
  const block = useBlock(() => readReadiness(api), shell, { onSync: false });
  const { data, problem, offline, needsLogin } = block;
  const phase = useLoadPhase(data === null && !problem && !offline && !needsLogin);
  // Nothing is shown for the first moment of loading. Most labs have finished their setup, so the title would only appear and
  // vanish again.
  if (phase === 'quiet' || (data && (data.marks.dismissed || data.doneCount === data.required))) return null;
  return (
    <Block title="Getting this lab ready" block={block} from="server">
      {read => <OpenSteps {...read} shell={shell} />}
    </Block>
  );
}

function OpenSteps({ steps, doneCount, required, shell }: Readiness & { shell: ShellLink }) {
  const open = steps.filter(({ done, optional }) => !done && !optional).slice(0, STEPS_SHOWN);
  return (
    <>
      <ReadinessBar done={doneCount} of={required} />
      <ul className="divide-y">
        {open.map(({ id, title, state }) => (
          <li key={id} className="flex flex-wrap justify-between gap-x-4 py-1.5">
            {title}
            <span className="text-muted">{state}</span>
          </li>
        ))}
      </ul>
      {shell.canOpenEntry('setup', 'readiness') && (
        <Button
          variant="text"
          size="sm"
          className="-ml-1.5 justify-self-start"
          onClick={() => shell.openEntry('setup', 'readiness')}
        >
          Open the checklist
        </Button>
      )}
    </>
  );
}
