import type { Bridge } from '@orvane/requests';
import type { ComponentType } from 'react';
import type { CounterLink } from '../src/frame/shell-link.ts';
import type { Answers } from './made-up-bridge.ts';

export type SceneLinks = {
  /** Answers what the scene makes up. */
  api: Bridge;
  /** Takes every call and opens nothing. */
  shell: CounterLink;
  /** Notes what a part reports, for tests to read. */
  note: (name: string, ...details: unknown[]) => void;
};

/** A screen or a part of one, on a made-up bridge. */
export type Scene = {
  shows: ComponentType<SceneLinks>;
  answers?: Answers;
  /** Takes the whole window from edge to edge, as a work screen does; "page" brings its own main part along. */
  whole?: boolean | 'page';
};

/** Every scene under its address, as in "admin/staff/Empty"; each is read when it is shown. */
const FILES = import.meta.glob<Record<string, Scene>>('./scenes/**/*.tsx');

export const SCENE_FILES = Object.keys(FILES).map(path => path.slice('./scenes/'.length, -'.tsx'.length));

export async function readScenes(file: string): Promise<Record<string, Scene>> {
  const read = FILES[`./scenes/${file}.tsx`];
  if (!read) throw new Error(`There is no scene "${file}".`);
  return read();
}
