export * from './app-version.ts';
export * from './companies.ts';
export * from './lab-features.ts';
export * from './letterheads.ts';
