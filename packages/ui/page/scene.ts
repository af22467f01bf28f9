import type { Bridge } from '@orvane/requests';
import type { ComponentType } from 'react';
import type { CounterLink } from '../src/menu/shell-link.ts';
import type { Answers } from './made-up-bridge.ts';

export type SceneLinks = {
  /** The fake API, with the scene's responses. */
  api: Bridge;
  /** Functions for the page to call. Calls are recorded, and nothing opens. */
  shell: CounterLink;
  /** Records an event, so that tests can check it. */
  note: (name: string, ...details: unknown[]) => void;
};

/** A page or component that is shown with made-up data. */
export type Scene = {
  shows: ComponentType<SceneLinks>;
  answers?: Answers;
  /** Whether the scene fills the whole window, as a page does. "page" is for scenes with a `main` element of their own. */
  whole?: boolean | 'page';
};

/** All scene files. A scene's address is the file's path and the name of its export, such as "admin/staff/Empty". */
const FILES = import.meta.glob<Record<string, Scene>>('./scenes/**/*.tsx');

export const SCENE_FILES = Object.keys(FILES).map(path => path.slice('./scenes/'.length, -'.tsx'.length));

export async function readScenes(file: string): Promise<Record<string, Scene>> {
  const read = FILES[`./scenes/${file}.tsx`];
  if (!read) throw new Error(`There is no scene "${file}".`);
  return read();
}
