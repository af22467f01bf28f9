// Stores and returns pictures, such as logos and signatures.
import { randomUUID } from 'node:crypto';
import { type Image, imageTypeOf, isDrawable } from '@orvane/contracts';
import { notFound, Refusal } from './refusal.ts';
import type { Setup } from './setup.ts';

/** The maximum size of a picture: 1 MiB. */
const MOST_BYTES = 2 ** 20;

/** Checks a picture by its content, since the type in the request may be wrong. */
export function checkPicture(image: Image): Image {
  const bytes = Buffer.from(image.base64, 'base64');
  const isUsable = imageTypeOf(bytes) === image.type && bytes.length <= MOST_BYTES && isDrawable(bytes);
  if (!isUsable) throw new Refusal(400, 'INVALID_REQUEST');
  return image;
}

/** Adds a picture with a new id, by which computers can fetch it. */
export function storePicture(pictures: Setup['pictures'], image: Image): { id: string; pictures: Setup['pictures'] } {
  const id = randomUUID();
  return { id, pictures: { ...pictures, [id]: checkPicture(image) } };
}

export function pictureResponse(picture: Image | undefined): Response {
  if (!picture) throw notFound();
  return new Response(Buffer.from(picture.base64, 'base64'), { headers: { 'content-type': picture.type } });
}
