export * from './client-accounts.ts';
export * from './contacts.ts';
export * from './discount-approvals.ts';
export * from './invoices.ts';
export * from './setup.ts';
export * from './setup-requests.ts';
