/*
 * Opens the specimen page of the marks in a browser and compares what is really drawn: computed
 * colours, visible texts and accessible names. Each test opens the kit anew and reads only the
 * specimens it names.
 */
import { expect, test } from 'vitest';
import { openKit } from '../../test/kit.ts';

test('signed amounts have a sign and a colour, and lose the colour once they no longer count', async () => {
  const kit = await openKit('marks');
  const amounts = kit.specimen('Amounts').locator('div > span');
  const shown = await amounts.evaluateAll(spans => {
    // A probe element lets the browser resolve the theme variable, so that the result is written
    // in the same form as the computed colour of a span and both can be compared as strings.
    const tone = (name: string) => {
      const probe = document.createElement('i');
      probe.style.color = `var(--color-${name})`;
      document.body.append(probe);
      const { color } = getComputedStyle(probe);
      probe.remove();
      return color;
    };
    const tones = new Map(['ink', 'muted', 'ok', 'warn'].map(name => [tone(name), name]));
    return spans.map(span => `${span.textContent} ${tones.get(getComputedStyle(span).color)}`);
  });
  // An unsigned negative keeps the hyphen of the formatter. A signed one is formatted as a
  // positive number behind U+2212.
  expect(shown).toEqual([
    '₹1,23,456.00 ink',
    '-₹250.00 ink',
    '+₹250.00 ok',
    '−₹250.00 warn',
    '— muted',
    '+₹1.00 muted',
    '— muted',
  ]);
});

test('a fact without a value is not drawn, but a zero is', async () => {
  const kit = await openKit('marks');
  expect(await kit.specimen('Facts').getByRole('term').allInnerTexts()).toEqual(['Phone', 'Address', 'Open invoices']);
});

test('a count badge shows at most 99+, and the accessible name of a clickable figure includes its details', async () => {
  const kit = await openKit('marks');
  expect(await kit.specimen('Count badges').locator('span').allInnerTexts()).toEqual(['1', '12', '99', '99+']);
  const names = await kit
    .specimen('Figures')
    .getByRole('button')
    .evaluateAll(tiles => tiles.map(tile => tile.ariaLabel));
  expect(names).toEqual(['Samples to collect: 12, 3 of them late', 'Collected today: ₹48,250.00']);
});
