import { ReadinessBar } from '../../../src/admin/readiness-bar.tsx';
import type { Scene } from '../../scene.ts';

export const Bars: Scene = {
  shows: () => (
    <div className="grid w-80 gap-6">
      <ReadinessBar done={0} of={6} />
      <ReadinessBar done={4} of={6} />
      <ReadinessBar done={6} of={6} />
    </div>
  ),
};
