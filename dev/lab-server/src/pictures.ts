// Pictures as administrators send them and computers fetch them.
import { randomUUID } from 'node:crypto';
import type { Image } from '@orvane/contracts';
import { notFound, Refusal } from './refusal.ts';
import type { Setup } from './setup.ts';

/** 1 MiB. */
const MOST_BYTES = 2 ** 20;
const BEGINS_WITH: Readonly<Record<Image['type'], readonly number[]>> = {
  'image/png': [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a],
  'image/jpeg': [0xff, 0xd8, 0xff],
};

/** Looks at the bytes, whatever the request calls them. */
export function checkedPicture(image: Image): Image {
  const bytes = Buffer.from(image.base64, 'base64');
  const isWhatItSays = BEGINS_WITH[image.type].every((byte, place) => bytes[place] === byte);
  if (!isWhatItSays || bytes.length > MOST_BYTES) throw new Refusal(400, 'INVALID_REQUEST');
  return image;
}

/** Adds a picture under an id of its own, by which computers fetch it. */
export function withPicture(pictures: Setup['pictures'], image: Image): { id: string; pictures: Setup['pictures'] } {
  const id = randomUUID();
  return { id, pictures: { ...pictures, [id]: checkedPicture(image) } };
}

export function pictureAnswer(picture: Image | undefined): Response {
  if (!picture) throw notFound();
  return new Response(Buffer.from(picture.base64, 'base64'), { headers: { 'content-type': picture.type } });
}
