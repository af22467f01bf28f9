import type { AddTestSourceRateRequest, Equipment, SourceRef, TestSourceRateLine } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { INVALID_DATE } from '@orvane/ui-kit';
import { codeOf } from '../../words/refusal.ts';

/**
 * Records what a test costs at a machine or outside lab, from a given day on. If the same cost is already recorded, this counts
 * as success, because the response to an earlier attempt may have been lost. `equipment` is needed if `cost` contains an
 * equipment id.
 */
export async function addCost(
  api: Pick<Bridge, 'addTestSourceRate' | 'testSourceRates'>,
  cost: AddTestSourceRateRequest,
  equipment: readonly Equipment[] = [],
): Promise<void> {
  if (cost.fromDay === INVALID_DATE) throw new Error('INVALID_DATE');
  try {
    await api.addTestSourceRate(cost);
  } catch (error) {
    if (codeOf(error) !== 'RATE_EXISTS') throw error;
    const lines = await api.testSourceRates(cost.testId);
    const isThere = lines.some(
      line => line.fromDay === cost.fromDay && line.costPaise === cost.costPaise && isAt(line, cost, equipment),
    );
    if (!isThere) throw error;
  }
}

function isAt({ sourceId, vendorId }: TestSourceRateLine, place: SourceRef, equipment: readonly Equipment[]): boolean {
  if ('vendorId' in place) return vendorId === place.vendorId;
  if ('sourceId' in place) return sourceId === place.sourceId;
  return equipment.some(piece => piece.id === place.equipmentId && piece.sourceId === sourceId);
}
