// The actions that a computer records itself, also offline, and uploads to the lab's audit log later.

export const LOCAL_AUDIT_ACTIONS = [
  'staff-login.offline',
  'staff-login.failed',
  'staff-login-pin.set',
  'staff-login-pin.disabled',
  'staff-session.unlocked',
  'staff-session.locked',
  'sensitive.confirmed',
  'sensitive.refused',
] as const;

/**
 * What a user decided about a refused or conflicting change to a patient's details. The lab computer records this if the server
 * has no log of the conflict. `conflict.cleared` means that the change was discarded because the user discarded the patient's
 * registration.
 */
export const CONFLICT_AUDIT_ACTIONS = ['conflict.discarded', 'conflict.applied-mine', 'conflict.cleared'] as const;
export type ConflictAuditAction = (typeof CONFLICT_AUDIT_ACTIONS)[number];

export const UPLOADABLE_AUDIT_ACTIONS = [...LOCAL_AUDIT_ACTIONS, ...CONFLICT_AUDIT_ACTIONS] as const;

const conflictActions: ReadonlySet<string> = new Set(CONFLICT_AUDIT_ACTIONS);

/**
 * Returns whether an entry in the audit log is about a patient or a staff member. The server decides this, so that a lab computer
 * can't send a wrong type.
 */
export const auditTargetType = (action: string): 'patient' | 'staff' => (conflictActions.has(action) ? 'patient' : 'staff');
