import { type Image, LETTERHEAD_LOGO } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useCallback, useRef, useState } from 'react';
import type { PictureUrl } from './letterhead-paper.tsx';

/** The window shows pictures from nowhere but its own files and such addresses. */
export const dataUrl = ({ type, base64 }: Image): string => `data:${type};base64,${base64}`;

/** The pictures of letterheads, each fetched once when it is first drawn. One that can't be had is not asked for again. */
export function usePictureUrls(api: Pick<Bridge, 'letterheadPicture'>, logo: Image | null): PictureUrl {
  const [held, hold] = useState<ReadonlyMap<string, string>>(new Map());
  const asked = useRef(new Set<string>());
  const logoUrl = logo && dataUrl(logo);

  return useCallback(
    assetId => {
      if (assetId === LETTERHEAD_LOGO) return logoUrl;
      if (!asked.current.has(assetId)) {
        asked.current.add(assetId);
        // Once the drawing that asks is through.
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
