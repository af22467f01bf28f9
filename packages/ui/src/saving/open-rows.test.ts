/*
 * Checks that noted rows outlive the `OpenRows` object that noted them, and that constructing one
 * for another user clears them all, run positions included.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { OpenRows, runPositionKeeper } from './open-rows.ts';

test('lists and runs reopen the last row for the same user in the same lab, but not for the next user', () => {
  vi.stubGlobal('window', { name: '' });
  onTestFinished(() => void vi.unstubAllGlobals());
  const rows = new OpenRows('asha');
  rows.at(null, 'by-run').note('TSH');
  rows.at('hills', 'by-run').note('HB');
  rows.at(null, 'flags').note('a flag');
  runPositionKeeper('TSH').note('Devi');
  const rowsOf = (staffId: string) => {
    const rows = new OpenRows(staffId);
    return [
      rows.at(null, 'by-run').last(),
      rows.at('hills', 'by-run').last(),
      rows.at(null, 'vendors').last(),
      runPositionKeeper('TSH').last(),
    ];
  };
  expect(rowsOf('asha')).toEqual(['TSH', 'HB', null, 'Devi']);
  expect(rowsOf('ravi')).toEqual([null, null, null, null]);
  // Depends on the line before: constructing for `ravi` replaced the stored staff id and emptied
  // `byPlace`, so `asha` starts from nothing too.
  expect(rowsOf('asha')).toEqual([null, null, null, null]);
});
