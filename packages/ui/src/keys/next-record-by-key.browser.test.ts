// After finishing a record, users press ↓ and continue typing for the next one. This must work whatever control they used last with
// the keyboard.
import { testAfterEachControl } from '../../test/next-record.ts';

testAfterEachControl('key');
