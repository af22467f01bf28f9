import { catalogSnapshotSchema, invoicingSetupSchema, reportSetupSchema } from '@orvane/contracts';
import { findOverlap, formulaRefs, parseFormula, ruleCoverage } from '@orvane/domain';
import { describe, expect, test } from 'vitest';
import { demoSetup } from './index.ts';

const { catalog, invoicing, reportSetup } = demoSetup();
const parameters = catalog.tests.flatMap(({ content }) => content.parameters.map(parameter => ({ test: content, parameter })));

describe('the demo lab', () => {
  test('holds snapshots that a computer reads', () => {
    expect(catalogSnapshotSchema.safeParse({ revision: '1', ...catalog }).error).toBeUndefined();
    expect(invoicingSetupSchema.safeParse({ revision: 1, invoiceCode: 'A', ...invoicing }).error).toBeUndefined();
    expect(reportSetupSchema.safeParse({ revision: '1', ...reportSetup }).error).toBeUndefined();
  });

  test('names every test and every short code once', () => {
    const codes = catalog.tests.map(({ content }) => content.shortCode);
    expect(new Set(codes).size).toBe(codes.length);
    expect(codes.length).toBeGreaterThanOrEqual(60);
    const known = new Set(catalog.tests.map(({ id }) => id));
    expect(catalog.packages.flatMap(({ testIds }) => testIds).filter(id => !known.has(id))).toEqual([]);
  });

  test('judges no patient by two rules', () => {
    const doubled = parameters.filter(({ parameter }) => findOverlap(parameter.rules));
    expect(doubled.map(({ test, parameter }) => `${test.shortCode} ${parameter.code}`)).toEqual([]);
  });

  test('leaves no age without a rule, but where a test is for one sex or for grown-ups', () => {
    const gaps = parameters.filter(({ parameter }) => ruleCoverage(parameter.rules).gaps.length > 0);
    expect([...new Set(gaps.map(({ test }) => test.shortCode))].sort()).toEqual(['BHCG', 'FSHLH', 'PSA', 'SEMEN']);
  });

  test('calculates only from values of the same test', () => {
    for (const { test: content, parameter } of parameters) {
      if (parameter.formula === null) continue;
      const codes = content.parameters.map(({ code }) => code);
      for (const code of formulaRefs(parseFormula(parameter.formula))) expect(codes).toContain(code);
    }
  });
});
