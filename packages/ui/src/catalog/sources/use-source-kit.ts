import type { Equipment, SavedVendor } from '@orvane/contracts';
import { useCallback, useEffect, useMemo, useState } from 'react';
import {
  categoryIdOf,
  loadSetupWithVendors,
  OUTLAB_KEY,
  type SourceBridge,
  SUPPLIER_KEY,
  type VendorChoice,
  vendorsIn,
} from './vendors.ts';

/** The equipment and outside labs that can run the lab's tests, and the vendors who sell equipment to the lab. */
export type SourceKit = {
  /** All equipment of the lab, including retired pieces. */
  equipment: readonly Equipment[];
  outlabs: readonly VendorChoice[];
  suppliers: readonly VendorChoice[];
  outlabCategoryId: string | undefined;
  supplierCategoryId: string | undefined;
};

export const EMPTY: SourceKit = {
  equipment: [],
  outlabs: [],
  suppliers: [],
  outlabCategoryId: undefined,
  supplierCategoryId: undefined,
};

/**
 * Loads the equipment and vendors once. Later changes by other users are missing, but what this user adds on the screen is
 * included. A list that can't be loaded stays empty. If `api` is null, nothing is loaded.
 */
export function useSourceKit(api: SourceBridge | null) {
  const [kit, setKit] = useState(EMPTY);
  useEffect(() => {
    if (!api) return;
    let isShown = true;
    Promise.all([api.listEquipment().catch(() => []), loadSetupWithVendors(api).catch(() => null)]).then(([equipment, setup]) => {
      if (!isShown) return;
      setKit({
        equipment,
        outlabs: vendorsIn(setup, OUTLAB_KEY),
        suppliers: vendorsIn(setup, SUPPLIER_KEY),
        outlabCategoryId: categoryIdOf(setup, OUTLAB_KEY),
        supplierCategoryId: categoryIdOf(setup, SUPPLIER_KEY),
      });
    });
    return () => {
      isShown = false;
    };
  }, [api]);

  const addEquipment = useCallback((made: Equipment) => {
    setKit(now => {
      const isKnown = now.equipment.some(({ id }) => id === made.id);
      const equipment = isKnown ? now.equipment.map(one => (one.id === made.id ? made : one)) : [...now.equipment, made];
      return { ...now, equipment };
    });
  }, []);
  const addOutlab = useCallback(({ id, name }: SavedVendor) => {
    setKit(now => ({ ...now, outlabs: [...now.outlabs, { id, name }] }));
  }, []);
  return useMemo(() => ({ kit, addEquipment, addOutlab }), [kit, addEquipment, addOutlab]);
}

export type Sources = ReturnType<typeof useSourceKit>;
