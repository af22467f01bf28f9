// The machines and outside labs that run the lab's tests.
import { randomUUID } from 'node:crypto';
import type { LabSource, SourceRef } from '@orvane/contracts';
import { conflict } from './refusal.ts';
import type { Setup, Source } from './setup.ts';

type Places = Pick<Setup, 'equipment' | 'invoicing' | 'sources'>;

/**
 * Returns a machine or outside lab with its name, and whether it is retired. Both are read from the record of the equipment or
 * vendor.
 */
export function labSource({ equipment, invoicing }: Places, source: Source): LabSource {
  const behind = source.equipmentId
    ? equipment.find(({ id }) => id === source.equipmentId)
    : invoicing.vendors?.find(({ id }) => id === source.vendorId);
  const { name = '', retired = true } = behind ?? {};
  return { ...source, kind: source.equipmentId ? 'in-house' : 'outlab', name, retired };
}

export const labSources = (setup: Places): LabSource[] => setup.sources.map(source => labSource(setup, source));

export function isOutlab({ invoicing }: Pick<Setup, 'invoicing'>, vendorId: string): boolean {
  const vendor = invoicing.vendors?.find(({ id }) => id === vendorId);
  return invoicing.vendorCategories?.find(({ id }) => id === vendor?.categoryId)?.key === 'outlab';
}

/**
 * Finds the source (machine or outside lab) that a user has chosen for a test. Throws if it is unknown or retired. An outside lab
 * gets its source id when it is first used.
 */
export function usableSource(setup: Places, ref: SourceRef): Source {
  if ('vendorId' in ref) {
    const vendor = setup.invoicing.vendors?.find(({ id }) => id === ref.vendorId);
    if (!vendor) throw conflict('VENDOR_NOT_FOUND');
    if (!isOutlab(setup, vendor.id)) throw conflict('VENDOR_NOT_OUTLAB');
    if (vendor.retired) throw conflict('VENDOR_RETIRED');
    return setup.sources.find(one => one.vendorId === vendor.id) ?? { id: randomUUID(), equipmentId: null, vendorId: vendor.id };
  }
  const source = setup.sources.find(one => ('sourceId' in ref ? one.id === ref.sourceId : one.equipmentId === ref.equipmentId));
  if (!source) throw conflict('SOURCE_NOT_FOUND');
  if (labSource(setup, source).retired) throw conflict('SOURCE_RETIRED');
  return source;
}
