/*
 * Tables access to the platform's own records: everybody may log a failed order, only the platform
 * reads that log, and the remaining attempts fail for everybody.
 */
import { add, get, list, platform, set, whoMay } from './table.fixture';
import { everybody } from './town.fixture';

whoMay('the platform', {}, [
  ['log a failed order', add('errorOrder', { error: 'offline' }), everybody],
  ['read that log', list('errorOrder'), platform],
  ['read the counter of subscribers', get('app/common'), []],
  ["read the functions' books", get('server/a'), []],
  ['write to a collection without rules', set('unheardOf/a', { balance: 1 }), []],
  ['read one', list('unheardOf'), []],
]);
