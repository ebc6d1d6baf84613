/*
 * Turns a stored shop group into editable form values, turns the form back into values to store,
 * and checks the form. formOf supplies defaults for absent fields on the way in; groupOf trims and
 * converts on the way out. faultOf judges the output of groupOf, so what is checked is what gets
 * saved.
 */
import type { ShopGroup } from '#records';

type Amounts = 'minimumPurchase' | 'minimumPointSpent' | 'rewardRate';

/** A number field that was emptied holds null. */
type GroupForm = { name: string; loyaltyEnabled: boolean } & Record<Amounts, number | null>;

export function formOf(group: ShopGroup = {}): GroupForm {
  const { name = '', loyaltyEnabled = false, minimumPurchase = 10, minimumPointSpent = 100, rewardRate = 1 } = group;
  return { name, loyaltyEnabled, minimumPurchase, minimumPointSpent, rewardRate };
}

export const groupOf = (form: GroupForm) => ({
  name: form.name.trim(),
  loyaltyEnabled: form.loyaltyEnabled,
  minimumPurchase: Number(form.minimumPurchase),
  minimumPointSpent: Number(form.minimumPointSpent),
  rewardRate: Number(form.rewardRate),
});

const AMOUNTS: [Amounts, string][] = [
  ['minimumPurchase', 'minimum purchase'],
  ['minimumPointSpent', 'minimum point spent'],
  ['rewardRate', 'reward rate'],
];

/** The first thing that is wrong with the form. */
export function faultOf(form: GroupForm): string | undefined {
  const group = groupOf(form);
  if (!group.name) return 'Please enter a valid name';
  // An emptied field is null, which groupOf turns into 0, so it fails here like a typed 0.
  const wrong = AMOUNTS.find(([field]) => !(Number.isFinite(group[field]) && group[field] > 0));
  return wrong && `Please enter a valid ${wrong[1]}. Must be a number and greater than 0`;
}
