import { evaluateEntry, rulesPatient } from '@orvane/domain';
import type { HeldPatient, MarkedResult } from '../../store/index.ts';
import type { FoldedTest } from './standing.ts';

/**
 * A test's saved and calculated values, with marks such as high or low. The marks depend on the patient's sex and age at billing.
 */
export function markedResults({ test, state }: FoldedTest, patient: HeldPatient): MarkedResult[] {
  const { parameters } = test.content;
  const units = new Map(parameters.map(({ code, unit }) => [code, unit]));
  const evaluated = evaluateEntry(test.content, state.results, rulesPatient(patient));
  const released = state.stage === 'released';

  const saved = state.results.map(({ code, value, calculatedOverride, markOverride }): MarkedResult => {
    const known = evaluated.get(code);
    return {
      code,
      value: known?.calculated && !calculatedOverride ? known.value : value,
      calculatedOverride,
      markOverride,
      // If the patient isn't on this computer yet, `patient` is a placeholder with a made-up sex and age. Results must not be
      // marked as high or low by these.
      mark: patient.held ? (known?.mark ?? markOverride) : null,
      unit: units.get(code) ?? '',
      released,
    };
  });

  const savedCodes = new Set(state.results.map(({ code }) => code));
  const workedOut = parameters.flatMap(({ code, unit }): MarkedResult[] => {
    const known = evaluated.get(code);
    if (!known?.calculated || known.value === '' || savedCodes.has(code)) return [];
    const mark = patient.held ? known.mark : null;
    return [{ code, value: known.value, calculatedOverride: false, markOverride: null, mark, unit, released }];
  });
  return [...saved, ...workedOut];
}
