/*
 * Shows the company screen with made-up labs and admins. `shown` builds each scene around its own
 * answers, which keep created and renamed labs in memory. The responses about admins are fixed and
 * change nothing.
 */
import type { Company } from '@orvane/contracts';
import { CompanyScreen } from '../../../src/admin/company/company-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { idOf } from '../../made-up-lab.ts';
import type { Scene } from '../../scene.ts';

const COMPANY: Company = {
  labs: [
    { id: idOf(501), name: 'Kayal Diagnostics' },
    { id: idOf(502), name: 'Kayal Diagnostics, Branch at the Old Ferry Landing, Kuttanad' },
    { id: idOf(503), name: 'Backwater Lab' },
  ],
  companyAdmins: [
    { staffId: idOf(201), name: 'Anjali Varkala', title: 'Lab manager', username: 'anjali', active: true, you: true },
    { staffId: idOf(202), name: 'Bindu Thomas', title: null, username: 'bindu', active: true, you: false },
    { staffId: idOf(203), name: 'Unni', title: 'Owner', username: 'unni', active: false, you: false },
  ],
};

/**
 * `company` is replaced and never altered, so `COMPANY` can serve two scenes without one changing
 * the other.
 */
function answers(first: Company): Answers {
  let company = first;
  return {
    getCompany: () => company,
    createLab: name => {
      // With three labs, the next id is `idOf(513)`. Labs are never removed, so ids don't repeat.
      const lab = { id: idOf(510 + company.labs.length), name };
      company = { ...company, labs: [...company.labs, lab] };
      return lab;
    },
    renameLab: (id, name) => {
      company = { ...company, labs: company.labs.map(lab => (lab.id === id ? { id, name } : lab)) };
      return { id, name };
    },
    addCompanyAdmin: { temporaryPassword: 'mango-tiger-7294-lamp' },
    resetCompanyAdminPassword: { temporaryPassword: 'mango-tiger-7294-lamp' },
    setCompanyAdminActive: undefined,
  };
}

/**
 * `answers` runs once for each scene, when the module loads, so its changes outlast a remount of
 * the screen.
 */
const shown = (company: Company, loggedInOffline = false): Scene => ({
  whole: true,
  answers: answers(company),
  shows: ({ api, shell, note }) => (
    <CompanyScreen
      api={api}
      loggedInOffline={loggedInOffline}
      shell={shell}
      homeLabId={idOf(501)}
      actingLabId={idOf(503)}
      onLabsChanged={() => note('labsChanged')}
    />
  ),
});

export const Labs = shown(COMPANY);
/**
 * The home and acting lab ids are still passed, although neither is in the empty list.
 */
export const Empty = shown({ labs: [], companyAdmins: [] });
export const LoggedInOffline = shown(COMPANY, true);
