import type { RefusalWords } from '../../words/refusal.ts';

/** The error messages for changes of labs and company admins. */
export const PROBLEMS: RefusalWords = {
  NOT_COMPANY_ADMIN: 'Only a company admin can manage labs and company admins.',
  USERNAME_TAKEN: 'A lab already has someone with that username. Choose another.',
  OWN_ACCESS: 'You can’t reset or deactivate yourself. Ask another company admin.',
  LAST_COMPANY_ADMIN: 'The company needs at least one active company admin.',
};
