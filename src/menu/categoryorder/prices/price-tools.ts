import { type AmountUnit, docIn, menuPath, type ServiceType } from '#records';
import type { CategoryorderComponent } from '../categoryorder.component';
import { reportFailure } from '../failure';
import { amountIn, newOptions, newPrice, type PriceChange, type Sign } from './price-rule';

const NOT_A_NUMBER = 'Please enter the amount as a number';
const OPTIONS_TOO = 'The rate apply option prices as well?';

const ways = (['%', '$'] as const).flatMap(unit =>
  (['+', '-'] as const).map(sign => ({ text: `${sign} as ${unit}`, value: { unit, sign } })),
);

export async function askAmount(manager: CategoryorderComponent, target: ServiceType) {
  const typed = await manager.messages.form({
    subHeader: `Set ${target.toUpperCase()} prices`,
    message: 'all price changes are based on takeaway price.',
    fields: { amount: { placeholder: 'ammount' } },
    buttons: [...ways, 'Cancel'],
    check: ({ amount }) => amountIn(amount) !== undefined || NOT_A_NUMBER,
  });
  if (typeof typed?.button !== 'object') return;
  const rule = ({ takeaway: 'updatePriceAuto_pickup', delivery: 'updatePriceAuto', dinein: 'updatePriceAuto_dinein' } as const)[target];
  await manager[rule](typed.values.amount, typed.button.unit, typed.button.sign);
}

export async function updatePrices(manager: CategoryorderComponent, target: ServiceType, text: string, unit: AmountUnit, sign: Sign) {
  const amount = amountIn(text);
  if (amount === undefined) return void manager.presentToast(NOT_A_NUMBER);
  const answer = await manager.messages.alert({
    [target === 'delivery' ? 'header' : 'subHeader']: OPTIONS_TOO,
    buttons: ["No, they don't.", 'Yes, they do.', 'Cancel'],
  });
  if (!answer) return;
  const withOptions = answer === 'Yes, they do.';
  const all = manager.menus.length;
  try {
    const count = await manager.messages.while(storePrices(manager, { target, amount, unit, sign }, withOptions));
    manager.presentToast(`${count} of ${all} prices updated.`);
  } catch (error) {
    return reportFailure(manager, `${all} of ${all} prices failed to update. Nothing was changed.`, error);
  }
  // Closing would throw away what was edited above the tools.
  const unedited = manager.fingerprint === manager.fingerprintAtStart;
  if ((withOptions || target === 'dinein') && unedited) await manager.dialogs.close(manager, { scroll: true });
}

/** All or none. Prices start from the items as the manager got them, so a second run changes nothing; options from the stored ones. */
async function storePrices(manager: CategoryorderComponent, change: PriceChange, withOptions: boolean): Promise<number> {
  const collection = menuPath(manager.key);
  const stored = new Map((await manager.db.list({ collection }, { serverOnly: true })).map(({ id, data }) => [id, data]));
  const updates = manager.menus.flatMap(item => {
    const price = stored.has(item.id) && newPrice(item, change);
    const options = withOptions && stored.get(item.id)?.options;
    return price ? [{ id: item.id, fields: { ...price, ...(options && { options: newOptions(options, change) }) } }] : [];
  });
  await manager.db.batch(writes => updates.forEach(({ id, fields }) => writes.update(docIn(collection, id), fields)));
  return updates.length;
}
