/*
 * Shows the cash drawer count for users with different rights, on a counter computer and on one
 * that isn't a counter. A factory turns a set of rights into a component, which also provides the
 * name of this computer through context. The scenes differ in those rights and in the isCounter
 * answer.
 */
import { ThisComputerContext } from '../../../src/access/this-computer.ts';
import { CashDrawerCountScreen } from '../../../src/finance/cash/cash-drawer-count-screen.tsx';
import { CASH_ANSWERS, COUNTER_STAFF } from '../../made-up-cash.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

/**
 * Call this once per scene, outside rendering. A call during rendering would make a new component
 * type each time, and React would discard the screen's state.
 */
const screenFor = (may: { canCount: boolean; canRemove: boolean; canSeeStatement: boolean }) =>
  function Screen({ api, shell }: SceneLinks) {
    return (
      <ThisComputerContext value={{ computerName: 'FRONT-1' }}>
        <CashDrawerCountScreen {...may} api={api} shell={shell} viewerId={COUNTER_STAFF[0]?.id ?? ''} />
      </ThisComputerContext>
    );
  };

const ALL = { canCount: true, canRemove: true, canSeeStatement: true };

export const Evening: Scene = { whole: true, answers: CASH_ANSWERS, shows: screenFor(ALL) };
export const OnlyRemoves: Scene = {
  whole: true,
  answers: CASH_ANSWERS,
  shows: screenFor({ canCount: false, canRemove: true, canSeeStatement: false }),
};
export const NoDrawer: Scene = {
  whole: true,
  answers: { ...CASH_ANSWERS, isCounter: false },
  shows: screenFor({ canCount: true, canRemove: false, canSeeStatement: true }),
};
/**
 * Has no drawer either, but this user may also remove cash.
 */
export const OfficeWithoutDrawer: Scene = { whole: true, answers: { ...CASH_ANSWERS, isCounter: false }, shows: screenFor(ALL) };
