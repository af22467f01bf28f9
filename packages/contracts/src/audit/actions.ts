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
 * The names in the audit log for a user's decisions on a conflicting change of a patient. A decision is uploaded only if the
 * server hasn't logged it itself.
 */
export const CONFLICT_AUDIT_ACTIONS = ['conflict.discarded', 'conflict.applied-mine', 'conflict.cleared'] as const;
export type ConflictAuditAction = (typeof CONFLICT_AUDIT_ACTIONS)[number];

export const UPLOADABLE_AUDIT_ACTIONS = [...LOCAL_AUDIT_ACTIONS, ...CONFLICT_AUDIT_ACTIONS] as const;

const conflictActions: ReadonlySet<string> = new Set(CONFLICT_AUDIT_ACTIONS);

/**
 * The type of record that an action concerns. It depends only on the action, so no computer can log a patient's data under
 * another type.
 */
export const auditTargetType = (action: string): 'patient' | 'staff' => (conflictActions.has(action) ? 'patient' : 'staff');
