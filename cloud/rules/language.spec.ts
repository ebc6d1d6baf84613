import { describe, expect, it } from 'vitest';
import { DocumentGuard } from './document-guard';
import { attemptBy, guardWith, lookupOf, now } from './rules.fixture';

it.each([
  { list: (at: number): unknown => `order${at}`, allowed: true },
  { list: (at: number): unknown => at, allowed: false },
])('is quick with two lists of thousands, or refuses (allowed: $allowed)', ({ list, allowed }) => {
  const data = { orders: Array.from({ length: 40_000 }, (_, at) => list(at)) };
  const guard = guardWith(`match /tenders/{id} { allow update: if request.resource.data.orders.hasAll(resource.data.orders)
    && !resource.data.orders.removeAll(request.resource.data.orders).hasAny(resource.data.orders); }`);
  const start = process.cpuUsage();
  expect(guard.mayWrite(attemptBy('ann', { 'tenders/a': data }), 'tenders/a', lookupOf({ 'tenders/a': data }))).toBe(allowed);
  // In μs of work, which other programs on the machine do not add to.
  expect(process.cpuUsage(start).user).toBeLessThan(1_000_000);
});

describe('an expression', () => {
  const before = { name: 'Flat white', price: 4, gone: 1, tags: ['hot'], size: { small: 4 }, odd: NaN, at: now };
  const after = { name: 'Flat white', price: 4.5, added: 1, tags: ['hot'], size: { small: 4 }, odd: NaN, at: now };
  const others = { 'user/ann': { admin: true }, 'user/ann/pets/rex': { admin: true } };

  function outcome(expression: string) {
    const holds = (condition: string) =>
      guardWith(`
        function changes() { let written = request.resource.data; let diff = written.diff(resource.data); return diff; }
        function user(uid) { return /databases/$(db)/documents/user/$(uid); }
        match /menu/{id} { allow update: if ${condition}; }`).mayWrite(
        attemptBy('ann', { ...others, 'menu/a': before }),
        'menu/a',
        lookupOf({ ...others, 'menu/a': after, 'user/bob': { admin: false } }),
      );
    return holds(expression) || (holds(`!(${expression})`) ? false : 'no value');
  }

  it.each([
    ['1 + 2 * 3 - 4 == 3 && 7 / 2 == 3 && 7.0 / 2 == 3.5 && -7 % 2 == -1', true],
    ['true || false && false', true],
    ["1 < 2 == 'a' in ['a']", true],
    ['1 == 1.0 && 1 is int && 1.0 is float && 1.0 is number && !(1.0 is int)', true],
    ["1 == '1' || 0 == false || null == 0.0 || [1] == [1, 1] || {'a': 1} == {'a': 1, 'b': 2}", false],
    ["1 < '2'", 'no value'],
    ['null <= 5', 'no value'],
    ['1 / 0 == 0', 'no value'],
    ['9223372036854775807 + 1 > 0', 'no value'],
    ['1', 'no value'],

    ['resource.data.missing == null', 'no value'],
    ['resource.data.constructor != null', 'no value'],
    ['resource.data.tags[1] != null', 'no value'],
    ['resource.data.missing || true', true],
    ['resource.data.missing && false', false],
    ['resource.data.missing || false', 'no value'],
    ['true && resource.data.missing', 'no value'],
    ['true ? 1 == 1 : resource.data.missing', true],
    ['resource.data.missing ? true : true', 'no value'],

    ["resource.data.get(['size', 'small'], 0) == 4 && resource.data.get(['size', 'large'], 9) == 9", true],
    ["{'a': null}.get('a', 1) == null && 'a' in {'a': null}", true],
    ["{'b': 1, 'a': 2}.keys() == ['a', 'b'] && resource.data['size'].size() == 1", true],
    ["changes().affectedKeys() == ['price', 'gone', 'added'].toSet()", true],
    ["changes().addedKeys() == ['added'].toSet() && changes().removedKeys() == ['gone'].toSet()", true],
    ["changes().changedKeys() == ['price'].toSet() && 'size' in changes().unchangedKeys()", true],
    ['[1, 2].hasAll([2]) && [1, 2].hasAny([2, 3]) && [1, 1].hasOnly([1, 2]) && [].hasOnly([])', true],
    ['[1].hasAll([1, 2]) || [1].hasAny([]) || [1, 3].hasOnly([1, 2])', false],
    ['[1, 2, 1].removeAll([1]).concat([3]) == [2, 3] && [1, 1.0, 2].toSet().size() == 2', true],
    ['[1, 2].toSet().difference([2].toSet()).union([3].toSet()).intersection([1, 3, 4].toSet()) == [3, 1].toSet()', true],
    [`'image/png'.matches('image/.*') && 'a.b'.split('\\\\.') == ["a", "b"] && '😀'.size() == 1`, true],
    ["'cc_acc_'.replace('^cc_', '') == 'acc_' && 'a-b-c'.replace('-', '+') == 'a+b+c'", true],
    ["['a', 1, 1.5, 2.0, true, null].join('') == 'a11.52.0truenull'", true],
    ["['a', ['b']].join('') == 'ab'", 'no value'],
    ["{'b': ' x '.trim().upper(), 'a': 'Y'.lower()}.values().join(string(math.abs(-1))) == 'y1X'", true],
    ['timestamp.value(request.time.toMillis() + 1) > request.time', true],
    ['timestamp.value(0).month() in [1]', true],
    ["'text/image/png'.matches('image/.*') || 'ab'.matches('a|b')", false],

    ["resource.data.at == request.time && request.time - duration.value(25, 'h') < request.time - duration.value(1, 'd')", true],
    ["request.time + duration.value(1, 'm') - resource.data.at == duration.value(60, 's')", true],
    ["request.auth.token.phone_number == '+61400000001' && id == 'a' && resource.id == id", true],

    ['get(user(request.auth.uid)).data.admin', true],
    ["exists(user('bob'))", false],
    ["existsAfter(user('bob')) && !getAfter(user('bob')).data.admin", true],
    ["get(user('bob')).data.get('admin', false)", 'no value'],
    ["get(user('ann/pets/rex')).data.admin", 'no value'],
    ['exists(/databases/other/documents/user/ann)', 'no value'],
  ])('%s is %s', (expression, expected) => expect(outcome(expression)).toBe(expected));
});

describe('a rules file', () => {
  const allowing = (condition: string) => `match /a/{id} {\n allow read: if ${condition}; }`;

  it.each([
    [allowing('signedIn()'), 'line 4: unknown function signedIn()'],
    [allowing('true ||\n uid == 1'), 'line 5: unknown name uid'],
    [allowing("id.reverse() == ''"), 'line 4: unknown method reverse()'],
    [allowing("hashing.md5(id) == ''"), 'unknown function hashing.md5()'],
    [allowing("resource.data.get('a')"), 'get() takes 2 arguments'],
    [allowing('id is text'), 'unknown type text'],
    [allowing('request.query.offset == 0'), 'request.query.offset is not supported'],
    [allowing("id.matches('(?!a).*')"), 'the pattern (?!a).* is not supported'],
    [allowing("id == 'open"), 'line 4: expected a value'],
    [allowing('id = 1'), 'but found "="'],
    ['/* two\nlines */ match /a/{id} { allow raed; }', 'line 4: expected read, write'],
    ['function a() { return b(); }\nfunction b() { return a(); }', 'line 3: a() calls itself'],
    ['function a() { return true; }\nfunction a() { return false; }', 'line 4: a() is declared twice'],
    ['function unused() { return id; } match /a/{id} { allow read; }', 'unknown name id'],
    ['match /{a=**}/b { match /{c=**} { allow read; } }', 'at most one {name=**}'],
    ['match /a/{id} { allow read;', 'but found the end of the file'],
  ])('is refused for %j', (body, message) => expect(() => guardWith(body)).toThrow(message));

  it.each([
    ['of the first version', 'service cloud.firestore {}'],
    ['of another service', "rules_version = '2'; service firebase.storage {}"],
  ])('%s is refused', (_why, source) => expect(() => new DocumentGuard(source)).toThrow('line 1: expected'));
});
