import { expect, it } from 'vitest';
import { nextTurn, turnOf, workFor } from './turns';

const work = (ms: number) => {
  for (const end = performance.now() + ms; performance.now() < end;);
};

it('lets a till in between the pieces of strangers, however many addresses they have and whatever they set off', async () => {
  const done: string[] = [];
  const step = (name: string) => async () => {
    await nextTurn();
    work(10);
    done.push(name);
  };
  const strangers = Array.from({ length: 50 }, (_, at) =>
    workFor({ countedAs: `address ${at}` }, () => Promise.resolve().then(step('stranger'))),
  );
  const kiosk = workFor({ countedAs: 'kiosk', uid: 'kiosk', workplace: 'beach' }, async () => {
    for (let turn = 0; turn < 4; turn++) await step('kiosk')();
  });
  await Promise.all([...strangers, kiosk]);
  expect(done.lastIndexOf('kiosk')).toBeLessThan(20);
});

it('lets the addresses take turns, however much one of them asks for', async () => {
  const done: string[] = [];
  const asked = (address: string) => turnOf(address).then(() => done.push(address));
  await Promise.all([...Array.from({ length: 100 }, () => asked('script')), asked('till')]);
  expect(done.indexOf('till')).toBeLessThan(3);
});
