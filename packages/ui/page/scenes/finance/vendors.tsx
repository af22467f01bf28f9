/*
 * Shows the vendors screen in four situations over the same made-up answers. One factory makes the
 * component for each, and its first flag decides both recording and opening, while costs are shown
 * in all four.
 */
import { VendorsScreen } from '../../../src/finance/vendors/vendors-screen.tsx';
import { VENDOR_ANSWERS } from '../../made-up-vendors.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

const screenFor = (canRecord: boolean, loggedInOffline = false) =>
  function Screen({ api, shell }: SceneLinks) {
    return (
      <VendorsScreen
        api={api}
        canRecord={canRecord}
        canOpen={canRecord}
        seesCosts
        loggedInOffline={loggedInOffline}
        shell={shell}
      />
    );
  };

export const Office: Scene = { whole: true, answers: VENDOR_ANSWERS, shows: screenFor(true) };
export const OnlyReads: Scene = { whole: true, answers: VENDOR_ANSWERS, shows: screenFor(false) };
/**
 * Replaces only the vendor list, so the user can still record.
 */
export const None: Scene = { whole: true, answers: { ...VENDOR_ANSWERS, vendors: [] }, shows: screenFor(true) };
export const LoggedInOffline: Scene = { whole: true, answers: VENDOR_ANSWERS, shows: screenFor(true, true) };
