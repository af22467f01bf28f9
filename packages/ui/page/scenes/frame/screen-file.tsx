/*
 * Tries two lazily loaded screens, one of which can't be loaded at first. The buttons open both
 * screens, preload the files, and let the missing one load from then on. The counter is the key of
 * the container, so each press of Open mounts both screens anew.
 */
import { Button } from '@orvane/ui-kit';
import { useState } from 'react';
import { lazyScreen, preloadScreenFiles } from '../../../src/frame/lazy-screen.tsx';
import { ScreenOrError } from '../../../src/frame/screen-or-error.tsx';
import type { Scene, SceneLinks } from '../../scene.ts';

/**
 * Kept outside the component because the loader below reads it. Once false, it stays false until
 * the page is reloaded, even if the scene is opened again.
 */
let fails = true;

const Report = lazyScreen(async () => () => <p>The report</p>);
const Lost = lazyScreen(async () => {
  if (fails) throw new Error('No such file');
  return () => <p>Found again</p>;
});

function Opening({ shell, note }: SceneLinks) {
  const [opened, setOpened] = useState(0);
  return (
    <>
      <Button onClick={() => setOpened(opened + 1)}>Open</Button>
      <Button
        onClick={async () => {
          // The note is written only after the preload has succeeded.
          await preloadScreenFiles();
          note('read');
        }}
      >
        Read all
      </Button>
      <Button
        onClick={() => {
          fails = false;
        }}
      >
        Bring the file back
      </Button>
      {opened > 0 && (
        <div key={opened}>
          <ScreenOrError draw={() => <Report />} shell={shell} target={undefined} />
          <ScreenOrError draw={() => <Lost />} shell={shell} target={undefined} />
        </div>
      )}
    </>
  );
}

/** Two pages that load from separate files. One of the files is missing at first. */
export const Files: Scene = { shows: Opening };
