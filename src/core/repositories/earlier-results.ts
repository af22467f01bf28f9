/**
 * SQL for earlier results from the server. If the lab test itself is stored on this computer, its result is left out, because the
 * stored test also shows later corrections.
 */
export const RESULTS_ONLY_ON_SERVER = `(
  SELECT * FROM patient_earlier_result r WHERE NOT EXISTS (
    SELECT 1 FROM patient_invoice i
    JOIN patient_order o ON o.patient_invoice_id = i.id
    JOIN lab_test t ON t.order_id = o.id AND lower(t.test_id) = r.test_id
    JOIN lab_test_log l ON l.lab_test_id = t.id AND l.occurred_at = r.released_at
    WHERE i.patient_id = r.patient_id))`;
