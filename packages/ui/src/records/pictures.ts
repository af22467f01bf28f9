// Reads and checks a picture that the user wants to upload, such as a logo or a signature.
import { exceedsLongestSide, type Image, imageTypeOf, isDrawable } from '@orvane/contracts';
import { useState } from 'react';
import { useNewestRequest } from '../reading/use-newest-request.ts';

export const IMAGE_MAX_BYTES = 1_048_576;
export const NOT_AN_IMAGE = 'That file isn’t a PNG or JPEG picture. Choose another.';
export const TOO_BIG = 'That picture is over 1 MB. Choose a smaller one.';
const TOO_LONG = 'That picture is over 65,535 pixels wide or high. Choose a smaller one.';
const TOO_MANY_PIXELS = 'That picture has over 40 million pixels. Choose a smaller one.';
const UNREADABLE = 'That file couldn’t be read. Choose another.';

type ReadPicture = { picture: Image } | { problem: string };

/**
 * Returns the picture in the form that the server expects, or an error message. The type is read from the content, because the
 * file's extension may be wrong.
 */
export async function readImage(file: File): Promise<ReadPicture> {
  try {
    const bytes = new Uint8Array(await file.slice(0, IMAGE_MAX_BYTES).arrayBuffer());
    const type = imageTypeOf(bytes);
    if (!type) return { problem: NOT_AN_IMAGE };
    if (file.size > IMAGE_MAX_BYTES) return { problem: TOO_BIG };
    if (!isDrawable(bytes)) return { problem: exceedsLongestSide(bytes) ? TOO_LONG : TOO_MANY_PIXELS };
    const url = await readAsDataUrl(file);
    return { picture: { type, base64: url.slice(url.indexOf(',') + 1) } };
  } catch {
    return { problem: UNREADABLE };
  }
}

export const readAsDataUrl = (file: File) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });

/** Manages the choice of a picture. If a file is refused, the previous picture is kept. */
export function usePicture() {
  const [picture, setPicture] = useState<Image | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  const begin = useNewestRequest();

  async function choose(file: File | null): Promise<void> {
    const isNewest = begin();
    setProblem(null);
    if (!file) {
      setPicture(null);
      return;
    }
    const read = await readImage(file);
    if (!isNewest()) return;
    if ('problem' in read) setProblem(read.problem);
    else setPicture(read.picture);
  }
  return { picture, problem, choose };
}
