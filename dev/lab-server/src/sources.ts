// Where tests run: the lab's own equipment, and the outlabs that its vendors are.
import type { LabSource } from '@orvane/contracts';
import type { Setup, Source } from './setup.ts';

type Places = Pick<Setup, 'equipment' | 'invoicing' | 'sources'>;

/** A source has the name and the retirement of what stands behind it. */
export function labSource({ equipment, invoicing }: Places, source: Source): LabSource {
  const behind = source.equipmentId
    ? equipment.find(({ id }) => id === source.equipmentId)
    : invoicing.vendors?.find(({ id }) => id === source.vendorId);
  const { name = '', retired = true } = behind ?? {};
  return { ...source, kind: source.equipmentId ? 'in-house' : 'outlab', name, retired };
}

export const labSources = (setup: Places): LabSource[] => setup.sources.map(source => labSource(setup, source));
