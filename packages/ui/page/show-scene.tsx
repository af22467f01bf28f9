// Shows a single scene in the window. Example: scene.html?held=listStaff&answers=slowly#admin/staff/Empty
import './page.css';
import { KeptRow, PressGuard, useAppliedTheme } from '@orvane/ui-kit';
import { Fragment, StrictMode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { measureKeys } from '../../ui-kit/page/key-times.ts';
import { OngoingInvoiceDeliveriesProvider } from '../src/printing/invoices-out.tsx';
import { OpenRows } from '../src/saving/open-rows.ts';
import { MadeUpBridge, type Manner } from './made-up-bridge.ts';
import { madeUpShell } from './made-up-shell.ts';
import { readScenes, type Scene, type SceneLinks } from './scene.ts';
import { ScreenFrame } from './screen-frame.tsx';

declare global {
  interface Window {
    /** Lets tests control the scene. */
    madeUp?: { bridge: MadeUpBridge; finishSync: () => void };
    /** Shows another scene without reloading the page, which is several times faster. */
    showScene: (address: string) => Promise<void>;
  }
}

const MANNERS: readonly Manner[] = ['at once', 'slowly', 'never'];

/**
 * Text that isn't a known manner becomes a refusal: `slowly` stays 'slowly', but `OFFLINE` gives
 * `{ refused: 'OFFLINE' }`.
 */
function mannerOf(text: string | null): Manner {
  if (text === null) return 'at once';
  return MANNERS.find(manner => manner === text) ?? { refused: text };
}

/**
 * Kept so that `show` can unmount the current scene before it draws the next one.
 */
let shown: Root | undefined;
/** Remembers the open rows between scenes. Showing a scene again therefore works like refreshing a page. */
const openRows = new OpenRows('whoever looks');

async function show(address: string) {
  // The last slash separates file and scene: 'admin/staff/Empty' gives 'admin/staff' and 'Empty'.
  const file = address.slice(0, address.lastIndexOf('/'));
  const scene = (await readScenes(file))[address.slice(file.length + 1)];
  if (!scene) throw new Error(`There is no scene "${address}".`);
  // Comes from the address of the page and not from `address`, so the same wishes apply to each
  // scene shown without a reload.
  const wishes = new URLSearchParams(window.location.search);
  const held = wishes.get('held')?.split(',') ?? [];
  // A new bridge for each scene, so it starts with that scene's answers alone.
  const bridge = new MadeUpBridge(scene.answers ?? {}, mannerOf(wishes.get('answers')), held);
  const { link, finishSync } = madeUpShell(bridge.note);
  window.madeUp = { bridge, finishSync };
  // In development, `StrictMode` renders twice and runs effects an extra time. `asShipped` turns
  // that off.
  const Mode = wishes.has('asShipped') ? Fragment : StrictMode;
  // React allows only one live root in an element, so the old one has to go first. This also runs
  // the cleanups of the old scene.
  shown?.unmount();
  shown = createRoot(document.getElementById('page') as HTMLElement);
  shown.render(
    <Mode>
      <PressGuard />
      <OngoingInvoiceDeliveriesProvider>
        <KeptRow value={openRows.at(null, address)}>
          <Shown
            name={address.slice(file.length + 1)}
            scene={scene}
            links={{ api: bridge.api, shell: link, note: bridge.note }}
          />
        </KeptRow>
      </OngoingInvoiceDeliveriesProvider>
    </Mode>,
  );
}

type ShownProps = { name: string; scene: Scene; links: SceneLinks };

/**
 * `shows` is rendered as a component, which is why scenes can call hooks in it. It is renamed
 * because JSX takes a lowercase name for an HTML element. `whole` chooses the surroundings: 'page'
 * has none, another value gives the frame, and no value gives a padded sheet.
 */
function Shown({ name, scene: { shows: Part, whole }, links }: ShownProps) {
  useAppliedTheme();
  if (whole === 'page') return <Part {...links} />;
  if (whole) {
    return (
      <ScreenFrame name={name}>
        <Part {...links} />
      </ScreenFrame>
    );
  }
  return (
    <main className="min-h-screen bg-sheet p-6">
      <div className="grid max-w-4xl gap-6">
        <Part {...links} />
      </div>
    </main>
  );
}

measureKeys();
// Set before the first scene is awaited, so it exists even if that scene can't be shown.
window.showScene = show;
// A new hash alone doesn't make the browser load the page again.
window.addEventListener('hashchange', () => window.location.reload());
await show(decodeURIComponent(window.location.hash.slice(1)));
