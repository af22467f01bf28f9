import { expect, it } from 'vitest';
import { AREAS, REQUESTS } from './requests.ts';

const requests = Object.values(REQUESTS);
const countOf = (names: string[]) => new Set(names).size;

it('each area contains all its requests', () => {
  const ofAreas = Object.values(AREAS).flatMap(rows => Object.keys(rows));
  expect(Object.keys(REQUESTS).sort()).toEqual(ofAreas.sort());
  const strays = Object.entries(AREAS).flatMap(([area, rows]) =>
    Object.values(rows).filter(({ channel }) => !channel.startsWith(`${area}:`)),
  );
  expect(strays).toEqual([]);
});

it('no two requests share a channel or a function', () => {
  const { length } = requests;
  expect([countOf(requests.map(({ channel }) => channel)), countOf(requests.map(({ name }) => name))]).toEqual([length, length]);
});
