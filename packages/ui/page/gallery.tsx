// Shows all scenes one at a time: pages and components with made-up data. The window's width and the speed of responses can be
// chosen.
import './page.css';
import { ChoiceGroup, SideNav, useAppliedTheme, useThemeChoice } from '@orvane/ui-kit';
import { StrictMode, useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import type { Call } from './made-up-bridge.ts';
import { readScenes, SCENE_FILES } from './scene.ts';

const WIDTHS = ['1320', '1024'] as const;
const ANSWERS = [
  { value: 'at once', label: 'At once' },
  { value: 'slowly', label: 'After 2 s' },
  { value: 'never', label: 'Never' },
  { value: 'OFFLINE', label: 'Offline' },
  { value: 'FORBIDDEN', label: 'Forbidden' },
] as const;

/**
 * `id` joins file and scene name with a slash. It serves as the address after "#" in both the
 * gallery and the frame.
 */
type SceneItem = { id: string; label: string; section: string };

async function listScenes(): Promise<SceneItem[]> {
  // The files load in parallel, but `Promise.all` keeps the order of `SCENE_FILES`, and so does
  // the navigation.
  const files = await Promise.all(SCENE_FILES.map(async file => ({ file, names: Object.keys(await readScenes(file)) })));
  // A space goes only between a small and a capital letter: `LoadSlow` becomes "Load Slow", while
  // `CSVFile` stays as it is.
  return files.flatMap(({ file, names }) =>
    names.map(name => ({ id: `${file}/${name}`, label: name.replace(/(?<=[a-z])(?=[A-Z])/g, ' '), section: file })),
  );
}

function Gallery({ scenes }: { scenes: readonly SceneItem[] }) {
  useAppliedTheme();
  const { choice, setThemeChoice } = useThemeChoice();
  // A scene named in the address is opened first, so a reload or a link returns to it. Otherwise
  // it is the first scene, or an empty string if there are none.
  const [address, setAddress] = useState(() => decodeURIComponent(window.location.hash.slice(1)) || (scenes[0]?.id ?? ''));
  const [width, setWidth] = useState<(typeof WIDTHS)[number]>('1320');
  const [answers, setAnswers] = useState<(typeof ANSWERS)[number]['value']>('at once');
  // Also the frame's `key`, so a change of scene, theme or answers creates a new frame. With the
  // same frame, a change after "#" alone wouldn't load the scene again. The width is left out, so
  // resizing keeps the scene's state.
  const source = `scene.html?answers=${answers}&theme=${choice}#${address}`;
  function open(id: string) {
    // Replaces the history entry, so that Back leaves the gallery instead of stepping through the
    // scenes.
    window.history.replaceState(null, '', `#${id}`);
    setAddress(id);
  }
  return (
    <div className="grid h-screen grid-cols-[240px_minmax(0,1fr)]">
      <div className="overflow-y-auto py-4 pr-3">
        <SideNav label="Scenes" items={scenes} active={address} onSelect={open} />
      </div>
      <div className="flex min-w-0 flex-col gap-2 overflow-x-auto p-3">
        <div className="flex flex-wrap items-center gap-4">
          <ChoiceGroup
            legend="Width"
            labelStyle="inline"
            value={width}
            onChange={setWidth}
            options={WIDTHS.map(value => ({ value, label: value }))}
          />
          <ChoiceGroup
            legend="Theme"
            labelStyle="inline"
            value={choice}
            onChange={setThemeChoice}
            options={[
              { value: 'light', label: 'Light' },
              { value: 'dark', label: 'Dark' },
            ]}
          />
          <ChoiceGroup legend="Answers" labelStyle="inline" value={answers} onChange={setAnswers} options={ANSWERS} />
        </div>
        <iframe key={source} id="scene" title={address} src={source} width={width} className="min-h-0 flex-1 border" />
        <Calls key={`${source} calls`} />
      </div>
    </div>
  );
}

/** Lists the latest requests that the scene has sent. */
function Calls() {
  const [calls, setCalls] = useState<readonly Call[]>([]);
  useEffect(() => {
    const timer = setInterval(() => {
      // Looked up on every tick, because the frame may not have loaded its scene yet. Until
      // `madeUp` exists there, the list stays as it is.
      const frame = document.getElementById('scene');
      const made = frame instanceof HTMLIFrameElement ? frame.contentWindow?.madeUp?.bridge.calls : undefined;
      // `slice` makes a copy, so `reverse` doesn't turn round the scene's own list.
      if (made) setCalls(made.slice(-100).reverse());
    }, 500);
    return () => clearInterval(timer);
  }, []);
  // Keys count from the oldest listed call: three calls have 3, 2, 1 from the top, and a fourth
  // gets 4 while the others keep their rows. This holds until the list reaches its 100 entries.
  return (
    <ol aria-label="Calls" className="h-28 shrink-0 overflow-y-auto border bg-paper px-3 py-1 font-mono text-tiny">
      {calls.map(({ name, args }, index) => (
        <li key={calls.length - index} className="truncate">
          {name}({args.map(arg => JSON.stringify(arg)).join(', ')})
        </li>
      ))}
    </ol>
  );
}

declare global {
  interface Window {
    /** The addresses of all scenes, read by the program that takes screenshots. */
    scenes?: string[];
  }
}

/**
 * Nothing is rendered until all scene files are read, so `Gallery` gets the full list at its first
 * render, and `window.scenes` is undefined until then.
 */
const scenes = await listScenes();
window.scenes = scenes.map(({ id }) => id);
createRoot(document.getElementById('page') as HTMLElement).render(
  <StrictMode>
    <Gallery scenes={scenes} />
  </StrictMode>,
);
