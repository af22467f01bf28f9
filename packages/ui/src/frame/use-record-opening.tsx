/*
 * Decides where a record opens. Both returned functions look for a place in the menu first and
 * fall back to the dialog only for a patient, so they agree on which targets can open. The
 * fallback puts the patient into state, and the dialog appears only if the caller renders
 * `patientDialog`.
 */
import { hasPermission } from '@orvane/domain';
import { type ReactNode, useCallback, useState } from 'react';
import type { Menu } from '../menu/menu.ts';
import type { OpenTarget } from '../menu/shell-link.ts';
import { opensPageOnly, placeOfTarget } from './open-targets.ts';
import type { Steps } from './use-page-navigation.ts';

type NamedPatient = { id: string; name: string };

/** Renders a dialog with a patient's record. */
export type PatientView = (patient: NamedPatient, close: () => void) => ReactNode;

type RecordOpening = {
  menu: Menu;
  permissions: readonly string[];
  askToOpen: Steps['askToOpen'];
  patientView: PatientView | undefined;
};

/** Opens records on their own pages. For users without the patients page, a patient opens in a dialog. */
export function useRecordOpening({ menu, permissions, askToOpen, patientView }: RecordOpening) {
  const [patient, showPatient] = useState<NamedPatient | null>(null);
  // Without a `patientView` or the `patients.read` permission, `openTarget` ignores a patient
  // whose kind has no place in the menu.
  const canViewPatient = patientView !== undefined && hasPermission(permissions, 'patients.read');
  return {
    canOpenTarget: useCallback(
      (kind: OpenTarget['kind']) => placeOfTarget(menu, kind) !== null || (kind === 'patient' && canViewPatient),
      [menu, canViewPatient],
    ),
    openTarget(target: OpenTarget) {
      const place = placeOfTarget(menu, target.kind);
      // A target that `opensPageOnly` accepts is dropped here, so its page opens without a record.
      if (place) askToOpen({ ...place, target: opensPageOnly(target) ? undefined : target });
      else if (target.kind === 'patient' && canViewPatient) showPatient({ id: target.id, name: target.name });
    },
    patientDialog: patient && patientView?.(patient, () => showPatient(null)),
  };
}
