export * from './boxes.ts';
export * from './faces.ts';
