/*
 * Checks how `Dialogs` opens, closes and refuses dialogs, with `Person` standing in for the user
 * and the screen. Two small classes serve as dialog components, and a new `Person` and `Held` for
 * each test keep open dialogs from leaking into the next. The last function holds calls that must
 * not compile.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Held } from '#platform';
import { Person } from '#testing';
import { type Inputs, modal } from './dialog';

class DishPage {
  /**
   * `declare` fields exist for the type checker alone: they tell `open` and `close` which inputs
   * and result to accept, and add nothing to the instance.
   */
  declare readonly opensWith: Inputs<DishPage, 'name', 'price'>;
  declare readonly closesWith: number;
  name = '';
  price = 0;
  saving = false;
}
class HelpPage {
  topic = '';
}
const dishModal = modal(async () => DishPage, { cssClass: 'panel_modal' });
const helpModal = modal(async () => HelpPage);

let person: Person;
let held: Held;
beforeEach(() => void ([person, held] = [new Person(), new Held()]));
afterEach(() => void vi.restoreAllMocks());
/**
 * The default is read at each call, so it is the `Held` of the running test.
 */
const openDish = (opener = held) => person.dialogs.open(opener, dishModal, { name: 'Tea' });

it('opens a dialog once at a time, with others above it, and hands back its result', async () => {
  const first = openDish();
  // Another opener holds nothing under this dialog's name, so it gets past `isOpen`; it is refused
  // after loading, because the same component is still coming in.
  expect(await openDish(new Held())).toEqual({ aborted: 'duplicate' });
  expect(await person.dialog()).toMatchObject({ component: DishPage, cssClass: 'panel_modal', inputs: { name: 'Tea' } });
  // Here the first opener asks again, and its own `Held` refuses before anything is loaded.
  expect(await openDish()).toEqual({ aborted: 'duplicate' });

  void person.dialogs.open(held, helpModal, {});
  await expect.poll(() => person.seen).toHaveLength(2);
  await person.dialogs.close(new DishPage(), 4, 'confirm');
  expect([await first, (await person.dialog()).component]).toEqual([{ data: 4, role: 'confirm' }, HelpPage]);
});

it('closes a dialog when its opener is left, and not the next one', async () => {
  const first = openDish();
  await person.dialog();
  held.releaseAll();
  expect([person.sees('modal'), await first]).toEqual([false, { aborted: 'left' }]);

  // The same `Held` can open the dialog again after a release, and the earlier dismissal must not
  // touch this one.
  const second = openDish();
  await person.closeDialog(2);
  expect(await second).toEqual({ data: 2 });
});

it('never shows a dialog that was dismissed while it loaded', async () => {
  const opening = openDish();
  // Runs before the awaited load can settle, so `show` finds the dialog no longer wanted and never
  // reaches the presenter.
  person.dialogs.dismiss(held, dishModal);
  expect([await opening, person.seen]).toEqual([{ aborted: 'left' }, []]);
});

it('says so when a dialog cannot be loaded', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const unfetched = modal<HelpPage>(() => Promise.reject(new Error('offline')));
  // The one toast is the offer to reload.
  expect([await person.dialogs.open(held, unfetched, {}), person.toasts.length]).toEqual([{ aborted: 'failed' }, 1]);
});

it.each([
  { routed: false, closings: [{ data: 4 }], visited: [] },
  { routed: true, closings: [], visited: ['/register'] },
])('leaves a screen the way it was reached (by its route: $routed)', async ({ routed, closings, visited }) => {
  const page = new DishPage();
  if (routed) person.routed.add(page);
  await person.dialogs.leave(page, '/register', 4);
  expect([person.closings, person.navigation.visited]).toEqual([closings, visited]);
});

/** Never run: the type check is the test. */
export async function wrongCalls({ dialogs }: Person) {
  // Kept in a variable because TypeScript's own check for excess properties covers only fresh
  // object literals; here the `Only` type has to refuse `prise`.
  const misspelt = { name: 'Tea', prise: 4 };
  // @ts-expect-error The name is missing.
  await dialogs.open(held, dishModal, { price: 4 });
  // @ts-expect-error The name may be missing.
  await dialogs.open(held, dishModal, { name: undefined });
  // @ts-expect-error There is no such input.
  await dialogs.open(held, dishModal, misspelt);
  // @ts-expect-error That field is the page's own.
  await dialogs.open(held, dishModal, { name: 'Tea', saving: true });
  // @ts-expect-error It takes nothing.
  await dialogs.open(held, helpModal, { topic: 'tea' });
  // @ts-expect-error It closes with a number.
  await dialogs.close(new DishPage(), 'four');
  // @ts-expect-error It closes with a number.
  await dialogs.leave(new DishPage(), '/home', 'four');
  // @ts-expect-error It has no result.
  await dialogs.close(new HelpPage(), 4);
}
