/*
 * Checks the price arithmetic on its own, then whole runs through an opened manager with a
 * scripted person answering its dialogs. The runs show which price each change starts from, what
 * is passed over or refused, and when the manager closes.
 */
import { describe, expect, it } from 'vitest';
import type { MenuItem } from '#records';
import { openManager } from '../manager.fixture';
import { newPrice, type PriceChange } from './price-rule';

describe('prices of all items', () => {
  // 15% of 9.99 is 1.4985, which leaves 8.4915 and rounds to 8.49. A price may fall below zero.
  // Without a takeaway price, a delivery percentage counts from 0, while a fixed amount gives no
  // change at all.
  it.each<[number | undefined, PriceChange, Partial<MenuItem> | undefined]>([
    [9.99, { target: 'dinein', amount: 15, unit: '%', sign: '-' }, { price_dinein: 8.49 }],
    [12.5, { target: 'takeaway', amount: 20, unit: '$', sign: '-' }, { price_pickup: -7.5 }],
    [undefined, { target: 'delivery', amount: 10, unit: '%', sign: '+' }, { price_delivery: 0 }],
    [undefined, { target: 'delivery', amount: 1, unit: '$', sign: '+' }, undefined],
  ])('%s with %o gives %o', (price, change, fields) => expect(newPrice({ price_pickup: price! }, change)).toEqual(fields));

  it('ask for a number, and start from the takeaway price as it was loaded each time', async () => {
    const { manager, person, storedItem } = await openManager();
    const asked = manager.prices.showpriceset('takeaway');
    await person.fill('ten');
    await person.tap('+ as %');
    expect(person.toasts).toEqual(['Please enter the amount as a number']);
    await person.fill('10%');
    await person.tap('+ as %');
    // `asked` settles only after the question about options is answered, so both are awaited
    // together; awaiting it alone would never end.
    await Promise.all([asked, person.tap("No, they don't.")]);
    // The second run starts from 12.5 again and gives 13.75; starting from the stored price would
    // give 15.125.
    await Promise.all([manager.prices.updatePriceAuto_pickup('10', '%', '+'), person.tap("No, they don't.")]);
    expect(await storedItem('pie')).toMatchObject({ price_pickup: 13.75, price_delivery: 12.5 });
    expect(person.closings).toEqual([]);
  });

  it('change the options as they are stored now, and pass over an item that is gone', async () => {
    const { manager, person, project, storedItem } = await openManager({ items: { soup: { options: [{ items: [{ name: 'Small' }] }] } } });
    const items = [{ name: 'Small' }, { name: 'Large', addtionalcost: 2, soldout: true }];
    // Stored after the manager has loaded its items, so Large can only appear in the result if the
    // options are read again.
    await project.db.update('list/cafe1/menu/soup', { options: [{ items }] });
    await project.db.delete('list/cafe1/menu/tart');
    await Promise.all([manager.prices.updatePriceAuto('1', '$', '+'), person.tap('Yes, they do.')]);

    expect((await storedItem('soup')).options?.[0].items).toEqual([
      { name: 'Small', addtionalcost: 0, addtionalcost_deliver: 1 },
      { name: 'Large', addtionalcost: 2, addtionalcost_deliver: 3, soldout: true },
    ]);
    expect([person.toasts, person.closings]).toEqual([['3 of 4 prices updated.'], [{ data: { scroll: true } }]]);
  });

  it('say how many failed, and never close the manager over unsaved edits', async () => {
    const { manager, person, project, rename, storedItem } = await openManager();
    const run = () => Promise.all([manager.prices.updatePriceAuto_dinein('1', '$', '+'), person.tap("No, they don't.")]);
    // One refused item is enough to fail the whole batch, so the pie keeps its 12.5 too.
    const allow = project.refuse('write', 'list/cafe1/menu/tart');
    await run();
    expect([person.toasts, (await storedItem('pie')).price_dinein]).toEqual([[expect.stringContaining('3 of 3 prices failed')], 12.5]);
    allow();
    // An unsaved edit: the next run still stores 12.5 + 1 = 13.5, but must leave the manager open.
    rename(0, 'Coffee');
    await run();
    expect([person.closings, (await storedItem('pie')).price_dinein]).toEqual([[], 13.5]);
  });
});
