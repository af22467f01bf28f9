// Combines the tiles of a pattern into one path. If each tile were painted separately, thin gaps would show between them.
import type { LetterheadPathBox } from '@orvane/templates';

type Command = { letter: string; numbers: number[] };

/** Whether a number of a path command is an x coordinate, a y coordinate or neither. All coordinates are absolute. */
function axisOf({ letter, numbers }: Command, index: number): 'x' | 'y' | undefined {
  if (letter === 'H') return 'x';
  if (letter === 'V') return 'y';
  // Only the last two numbers of an arc are coordinates. The numbers before them (radii, rotation and flags) are neither x nor y.
  const fromEnd = numbers.length - index;
  if (letter === 'A' && fromEnd > 2) return undefined;
  return fromEnd % 2 === 0 ? 'x' : 'y';
}

export function repeatTileOverArea(
  { width, height, path }: NonNullable<LetterheadPathBox['pattern']>['tile'],
  bounds: LetterheadPathBox['bounds'],
): string {
  const commands = Array.from(path.matchAll(/([A-Z])([^A-Z]*)/g), ([, letter = '', numbers = '']) => ({
    letter,
    numbers: numbers.match(/-?[\d.]+/g)?.map(Number) ?? [],
  }));
  const movedBy = (dx: number, dy: number) => (command: Command) => {
    const move = { x: dx, y: dy };
    const numbers = command.numbers.map((number, index) => {
      const axis = axisOf(command, index);
      return axis ? (number + move[axis]).toFixed(2) : number;
    });
    return command.letter + numbers.join(' ');
  };
  const tiles: string[] = [];
  for (let y = bounds.y; y < bounds.y + bounds.height; y += height) {
    for (let x = bounds.x; x < bounds.x + bounds.width; x += width) tiles.push(...commands.map(movedBy(x, y)));
  }
  return tiles.join('');
}
