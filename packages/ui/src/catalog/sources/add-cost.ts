import type { AddTestSourceRateRequest, Equipment, SourceRef, TestSourceRateLine } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { codeOf } from '../../words/refusal.ts';

/**
 * Adds what a test costs at a place from a day on. An equal cost that stands there already counts as this one: it was added by an
 * earlier try whose answer was lost. `equipment` holds the place where that is named by its equipment.
 */
export async function addCost(
  api: Pick<Bridge, 'addTestSourceRate' | 'testSourceRates'>,
  cost: AddTestSourceRateRequest,
  equipment: readonly Equipment[] = [],
): Promise<void> {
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
