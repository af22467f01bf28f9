// What a lab computer records on its own, with no server at hand, and uploads to the lab's audit log later.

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

/** How a patient's change in conflict was settled, when the server holds no log of it. */
export const CONFLICT_AUDIT_ACTIONS = ['conflict.discarded', 'conflict.applied-mine', 'conflict.cleared'] as const;
export type ConflictAuditAction = (typeof CONFLICT_AUDIT_ACTIONS)[number];

export const UPLOADABLE_AUDIT_ACTIONS = [...LOCAL_AUDIT_ACTIONS, ...CONFLICT_AUDIT_ACTIONS] as const;

const conflictActions: ReadonlySet<string> = new Set(CONFLICT_AUDIT_ACTIONS);

/** The action alone fixes the target type, so that no computer can file a patient's values under another one. */
export const auditTargetType = (action: string): 'patient' | 'staff' => (conflictActions.has(action) ? 'patient' : 'staff');
