import { type Image, LETTERHEAD_LOGO } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useCallback, useRef, useState } from 'react';
import type { PictureUrl } from './letterhead-paper.tsx';

/** Turns a picture into a data URL. The window may show only pictures from data URLs and from its own files. */
export const dataUrl = ({ type, base64 }: Image): string => `data:${type};base64,${base64}`;

/**
 * Loads each picture of the letterheads once, when it is first drawn. A picture that couldn't be loaded isn't requested again.
 */
export function usePictureUrls(api: Pick<Bridge, 'letterheadPicture'>, logo: Image | null): PictureUrl {
  const [held, hold] = useState<ReadonlyMap<string, string>>(new Map());
  const asked = useRef(new Set<string>());
  const logoUrl = logo && dataUrl(logo);

  return useCallback(
    assetId => {
      if (assetId === LETTERHEAD_LOGO) return logoUrl;
      if (!asked.current.has(assetId)) {
        asked.current.add(assetId);
        // The request starts after rendering, because React doesn't allow state changes during it.
        queueMicrotask(async () => {
          const picture = await api.letterheadPicture(assetId).catch(() => null);
          if (picture) hold(before => new Map(before).set(assetId, dataUrl(picture)));
        });
      }
      return held.get(assetId) ?? null;
    },
    [api, held, logoUrl],
  );
}
