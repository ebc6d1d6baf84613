/*
 * Checks both guards from the outside, by compiling small rules and asking whether a given attempt
 * is allowed. The document cases cover path matching, the choice between create, update and
 * delete, what a query's filters prove about its results, and the limits on lookups. The file
 * cases cover uploads, listing and a deletion that depends on a stored document. The fixture's
 * attemptBy takes the caller and the stored documents, and lookupOf gives the state after a write.
 */
import { describe, expect, it } from 'vitest';
import type { Filter } from '../firestore/wire';
import { FileGuard, type FileRequest } from './file-guard';
import { and, attemptBy, guardWith, lookupOf, now, or, where } from './rules.fixture';

describe('paths', () => {
  // The inner `key` hides the outer one, but isOpen keeps the `key` of the block it is declared
  // in. For shop/closed/menu/open it sees 'closed' and refuses, although the inner key is 'open';
  // for shop/open/menu/hidden it holds, and the second condition refuses.
  const guard = guardWith(`
    match /shop/{key} {
      function isOpen() { return key == 'open'; }
      allow get;
      match /menu/{key} { allow read: if isOpen() && key != 'hidden'; }
      match /photo/{id} { allow read; }
    }
    match /public/{id}/{rest=**} { allow read; }
    match /{above=**}/review/{id} { allow read; }`);

  // A `**` wildcard may match no segment at all, so public/a and review/a are readable. A rule
  // does not reach below its own path: shop/any/staff/a and review/a/reply/b find none that
  // matches.
  it.each([
    ['shop/any', true],
    ['shop/any/staff/a', false],
    ['shop/open/menu/a', true],
    ['shop/closed/menu/open', false],
    ['shop/open/menu/hidden', false],
    ['public/a', true],
    ['public/a/b/c', true],
    ['review/a', true],
    ['shop/any/review/a', true],
    ['review/a/reply/b', false],
  ])('reading %s: %s', (path, allowed) => expect(guard.mayGet(attemptBy(undefined), path)).toBe(allowed));

  // `allow get` does not cover a list. For a group, the rule must hold at every depth: the photo
  // rule sits under shop/{key} alone, so photos elsewhere would not be covered.
  it.each([
    { why: 'a collection that may only be read by id', parent: '', collectionId: 'shop', allowed: false },
    { why: 'a collection with one hidden id', parent: 'shop/open', collectionId: 'menu', allowed: false },
    { why: 'an open collection', parent: 'shop/any', collectionId: 'photo', allowed: true },
    { why: 'a group with a rule for any depth', parent: '', collectionId: 'review', allDescendants: true, allowed: true },
    { why: 'a group with a rule for one depth', parent: '', collectionId: 'photo', allDescendants: true, allowed: false },
    { why: 'a group named like an open collection', parent: '', collectionId: 'public', allDescendants: true, allowed: false },
  ])('listing $why: $allowed', ({ parent, collectionId, allDescendants, allowed }) =>
    expect(guard.mayList(attemptBy(undefined), parent, { from: [{ collectionId, allDescendants }] })).toBe(allowed),
  );
});

it('tells create, update and delete from the document before and after', () => {
  // Each method has a collection of its own name, so the path that is allowed reveals which method
  // the guard chose.
  const guard = guardWith(['create', 'update', 'delete'].map(method => `match /${method}/{id} { allow ${method}; }`).join(''));
  // The two flags say whether the document is there before and after the write: true then false
  // leaves just 'delete/a'.
  const allowedFor = (existed: boolean, exists: boolean) =>
    ['create/a', 'update/a', 'delete/a'].filter(path =>
      guard.mayWrite(attemptBy('ann', existed ? { [path]: {} } : {}), path, lookupOf(exists ? { [path]: {} } : {})),
    );
  expect([allowedFor(false, true), allowedFor(true, true), allowedFor(true, false)]).toEqual([['create/a'], ['update/a'], ['delete/a']]);
});

describe('a query', () => {
  const hoursAgo = (hours: number) => new Date(now.getTime() - hours * 3_600_000);
  const mine = where('uid', 'EQUAL', 'ann');
  const own = 'data.uid == request.auth.uid';
  const recent = "data.info.at > request.time - duration.value(25, 'h')";
  // Thirty fields with thirty alternatives each would make 30 to the power of 30 combinations, so
  // the guard has to refuse without going through them.
  const numbers = Array.from({ length: 30 }, (_, at) => at);

  // A list is allowed when the filter proves the condition for every possible result. A field that
  // no filter names may be missing or hold anything, so even `data.secret != true` is refused
  // then. Each branch of an OR is judged by itself and may satisfy a different part of the
  // condition. For `recent`, `> hoursAgo(25)` leaves out its own bound and so proves the same
  // strict comparison, whereas `>=` admits the bound and does not. A numeric range proves nothing
  // about a timestamp, as the two types have no common order.
  it.each<[string, string, Filter | undefined, boolean]>([
    [own, 'no filter', undefined, false],
    [own, 'that value', and(mine, where('n', 'LESS_THAN', 3)), true],
    [own, 'another value', where('uid', 'EQUAL', 'bob'), false],
    [own, 'a range around it', where('uid', 'GREATER_THAN_OR_EQUAL', 'ann'), false],
    [own, 'one alternative too many', where('uid', 'IN', ['ann', 'bob']), false],
    [own, 'no alternatives', where('uid', 'IN', []), false],
    [own, 'an empty OR', or(), false],
    [own, 'it in one branch of an OR', or(mine, where('n', 'EQUAL', 1)), false],
    [own, 'it in each branch', or(and(mine, where('n', 'EQUAL', 1)), and(mine, where('n', 'EQUAL', 2))), true],
    [own, 'countless alternatives', and(...numbers.map(at => where(`n${at}`, 'IN', numbers))), false],
    [`${own} || data.open == true`, 'a branch for each', or(mine, where('open', 'EQUAL', true)), true],
    ["data.uid in ['ann', 'bob']", 'allowed alternatives', where('uid', 'IN', ['ann', 'bob']), true],
    ['data.a.b == 1', 'a field with a dot in its name', where('`a.b`', 'EQUAL', 1), false],
    ['data.secret != true', 'no filter', undefined, false],
    ["!data.get('secret', false)", 'no filter', undefined, false],
    ["!('secret' in data)", 'another field', mine, false],
    ["!data.keys().hasAny(['secret'])", 'another field', mine, false],
    ['data.secret != true', 'the same', where('secret', 'NOT_EQUAL', true), true],
    ['data.done == null', 'the same', { unaryFilter: { field: { fieldPath: 'done' }, op: 'IS_NULL' } }, true],
    ['request.auth.uid in data.members', 'array-contains', where('members', 'ARRAY_CONTAINS', 'ann'), true],
    ['request.auth.uid in data.members', 'array-contains-any', where('members', 'ARRAY_CONTAINS_ANY', ['ann', 'bob']), false],
    ["!data.members.hasAny(['bob'])", 'another member', where('members', 'ARRAY_CONTAINS', 'ann'), false],
    [recent, 'a narrower range', where('info.at', 'GREATER_THAN', hoursAgo(4)), true],
    [recent, 'the same range', where('info.at', 'GREATER_THAN', hoursAgo(25)), true],
    [recent, 'its bound included', where('info.at', 'GREATER_THAN_OR_EQUAL', hoursAgo(25)), false],
    [recent, 'the opposite range', where('info.at', 'LESS_THAN', hoursAgo(4)), false],
    [recent, 'a range of another type', where('info.at', 'GREATER_THAN', 9e15), false],
    ['!(10 <= data.n)', 'a range below', where('n', 'LESS_THAN', 10), true],
    ['data.n is number', 'a range of numbers', where('n', 'GREATER_THAN', 0), false],
    ['data.n is number', 'one number', where('n', 'EQUAL', 7), true],
  ])('under %s, with %s', (condition, _why, filter, allowed) => {
    // Passing the data through a function lets the conditions above say `data` for
    // `resource.data`.
    const guard = guardWith(`function holds(data) { return ${condition}; } match /a/{id} { allow list: if holds(resource.data); }`);
    expect(guard.mayList(attemptBy('ann'), '', { from: [{ collectionId: 'a' }], where: filter })).toBe(allowed);
  });

  it('keeps within a limit only when it names one', () => {
    const guard = guardWith('match /a/{id} { allow list: if request.query.limit <= 5; }');
    // The undefined limit stands for a query that sets none, which could return more than five.
    const allowed = [5, 6, undefined].map(limit => guard.mayList(attemptBy('ann'), '', { from: [{ collectionId: 'a' }], limit }));
    expect(allowed).toEqual([true, false, false]);
  });
});

describe('looking documents up', () => {
  // Each number becomes one lookup, so writing a/x with 3 asks for b/x3. No such document exists,
  // so no `exists` settles the `||` early and all of them run. The closing `true` would then allow
  // the write, which leaves the lookup limit as the reason for a refusal.
  const lookingUp = (names: number[]) =>
    guardWith(`match /a/{id} {
      allow write: if ${names.map(name => `exists(/databases/$(db)/documents/b/$(id + '${name}'))`).join(' || ')} || true; }`);
  const upTo = (count: number) => Array.from({ length: count }, (_, at) => at);
  const nothing = lookupOf({});

  it('stops at ten different ones for a write', () => {
    // The first list asks twenty times but for ten different documents, so it stays within the
    // limit; the second asks for eleven.
    const allowed = [[...upTo(10), ...upTo(10)], upTo(11)].map(names => lookingUp(names).mayWrite(attemptBy('ann'), 'a/x', nothing));
    expect(allowed).toEqual([true, false]);
  });

  it('stops at twenty for a batch', () => {
    const [guard, batch] = [lookingUp(upTo(10)), attemptBy('ann')];
    // The shared attempt adds up: a/x uses ten, a/y brings it to twenty, a/x again repeats known
    // lookups for free, and the first lookup for a/z is the twenty-first.
    expect(['a/x', 'a/y', 'a/x', 'a/z'].map(path => guard.mayWrite(batch, path, nothing))).toEqual([true, true, true, false]);
  });
});

describe('files', () => {
  // Deleting looks up the shop named in the stored file's metadata, so the file guard reads from
  // the attempt's documents.
  const guard = new FileGuard(`rules_version = '2';
    service firebase.storage { match /b/{bucket}/o/menu/{name} {
      allow read;
      allow create: if request.resource.size <= 2 * 1024 && request.resource.contentType.matches('image/.*');
      allow delete: if request.auth.uid in firestore.get(/databases/(default)/documents/list/$(resource.metadata.shopkey)).data.members;
    } }`);
  // Exactly 2 * 1024 bytes, the largest size the rule accepts; the large picture has one byte
  // more.
  const picture = { size: 2048, contentType: 'image/png' };

  // Each row overrides parts of the default request below, a create of menu/a.png. Listing 'menu/'
  // passes because its empty last part is dropped and an unknown id takes its place, which matches
  // {name}.
  it.each<[string, Partial<FileRequest>, boolean]>([
    ['a list of the folder', { method: 'list', name: 'menu/' }, true],
    ['a picture', { incoming: picture }, true],
    ['a picture elsewhere', { incoming: picture, name: 'other/a.png' }, false],
    ['a large picture', { incoming: { ...picture, size: 2049 } }, false],
    ['a page', { incoming: { ...picture, contentType: 'text/html' } }, false],
    ["deleting the shop's", { method: 'delete', stored: { ...picture, metadata: { shopkey: 'cafe' } } }, true],
    ["deleting another shop's", { method: 'delete', stored: { ...picture, metadata: { shopkey: 'bar' } } }, false],
  ])('%s', (_why, request, allowed) => {
    // Ann belongs to cafe but not to bar, so the shopkey in the metadata alone decides between the
    // two deletions.
    const attempt = attemptBy('ann', { 'list/cafe': { members: ['ann'] }, 'list/bar': { members: ['bob'] } });
    expect(guard.may(attempt, { method: 'create', bucket: 'shop', name: 'menu/a.png', ...request })).toBe(allowed);
  });
});
