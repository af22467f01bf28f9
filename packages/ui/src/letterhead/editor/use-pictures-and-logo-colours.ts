/*
 * Uploads pictures into a letterhead design and recolours the design from the logo. Both take
 * time, so the design is read through `designNow` only when the result is there, and edits made
 * meanwhile survive. Uploads go through the editor's shared `requests`, while matching the logo
 * sends no request and keeps its own busy flag and message. Each change is passed on with a null
 * key, which makes it an undo step of its own.
 */
import type { Image, LetterheadDesign } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useState } from 'react';
import { NOT_AN_IMAGE, readImage } from '../../records/pictures.ts';
import type { Attempt } from '../../saving/use-attempt.ts';
import { applyColourSet, logoColour } from './colours.ts';
import { addElement, newPicture, updateElement } from './elements.ts';
import { readImageRatio, readLogoPixels, UPLOAD_MAX_BYTES, UPLOAD_REFUSED } from './logo-pixels.ts';

const NO_LOGO_COLOUR = 'Your logo has no clear colour, so the set stays as it is.';
const LOGO_UNREADABLE = 'Your logo couldn’t be read, so the set stays as it is.';

type PicturesAndLogoColoursInput = {
  api: Pick<Bridge, 'addLetterheadPicture'>;
  logo: Image | null;
  /** Returns the current design. It may have changed while a picture was uploaded. */
  designNow: () => LetterheadDesign;
  change: (design: LetterheadDesign, key: string | null) => void;
  select: (elementId: string) => void;
  /** Runs the requests of the letterhead editor. While one is running, others are ignored. */
  requests: Attempt;
};

/** Adds and replaces the pictures of a design, and recolours the design to match the lab's logo. */
export function usePicturesAndLogoColours({ api, logo, designNow, change, select, requests }: PicturesAndLogoColoursInput) {
  const { run, setProblem } = requests;
  const [matching, setMatching] = useState(false);
  const [matchMessage, setMatchMessage] = useState<string | null>(null);

  function upload(file: File, place: (assetId: string, ratio: number) => void) {
    // Checked before `run`, so a file that is too large is refused without being read. A file of
    // exactly the limit passes.
    if (file.size > UPLOAD_MAX_BYTES) {
      setProblem(UPLOAD_REFUSED);
      return;
    }
    run(async () => {
      const read = await readImage(file);
      if ('problem' in read) {
        setProblem(read.problem === NOT_AN_IMAGE ? UPLOAD_REFUSED : read.problem);
        return;
      }
      // Only the upload can fail here, since `readImageRatio` falls back to 1. If it fails,
      // `place` isn't called and the design stays as it was.
      const [{ assetId }, ratio] = await Promise.all([api.addLetterheadPicture(read.picture), readImageRatio(file)]);
      place(assetId, ratio);
    });
  }

  const addPicture = (file: File) =>
    upload(file, (assetId, ratio) => {
      const now = designNow();
      const picture = newPicture(now, assetId, ratio);
      change(addElement(now, picture), null);
      select(picture.id);
    });

  const replacePicture = (elementId: string, file: File) =>
    upload(file, (assetId, ratio) => {
      const now = designNow();
      const old = now.elements.find(el => el.id === elementId);
      // The element may have been deleted during the upload, and then nothing changes. Otherwise
      // the width stays and the height follows the new picture: a width of 120 and a ratio of 0.5
      // give a height of 60. A ratio of 0 would flatten the element, so the old height is kept.
      if (old) change(updateElement(now, elementId, { assetId, ratio, h: ratio > 0 ? old.w * ratio : old.h }), null);
    });

  async function matchLogo() {
    if (!logo || matching) return;
    setMatching(true);
    setMatchMessage(null);
    try {
      const colours = logoColour(await readLogoPixels(logo));
      // Finding no clear colour is an ordinary result with its own message. An image that fails to
      // load ends up in `catch` instead.
      if (colours) change(applyColourSet(designNow(), { set: 'logo', ...colours }), null);
      else setMatchMessage(NO_LOGO_COLOUR);
    } catch {
      setMatchMessage(LOGO_UNREADABLE);
    } finally {
      setMatching(false);
    }
  }

  return { addPicture, replacePicture, matching, matchMessage, matchLogo };
}
