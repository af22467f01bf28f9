/*
 * Connects the patient requests to their use cases in `core`. Registering and updating need
 * `patients.write`, while listing needs `patients.read`. An update also hands over the `expected`
 * value from the request, separately from the new details.
 */
import type { patients } from '@orvane/requests';
import { detailsSchema, listSchema, updateSchema } from './payloads/patients.ts';
import { patient, type Rows } from './row.ts';

export const patientsRows: Rows<typeof patients> = {
  registerPatient: patient(detailsSchema, 'patients.write', 'write', (entry, core, ctx) =>
    core.registerPatient.execute(ctx, entry),
  ),
  updatePatient: patient(updateSchema, 'patients.write', 'write', ({ patientId, expected, details }, core, ctx) =>
    core.updatePatientDetails.execute(ctx, patientId, expected, details),
  ),
  listPatients: patient(listSchema, 'patients.read', 'read', (query, core) => core.listPatients.execute(query)),
};
