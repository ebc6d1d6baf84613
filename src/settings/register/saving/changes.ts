import type { Changes, Shop } from '#records';

export type ShopChanges = Changes<Shop>;

type OptionMap = Extract<keyof Shop, `${string}_option${'' | 's'}`>;

/** Some keys of one of the shop's option maps. */
export type OptionsOf<Name extends OptionMap> = NonNullable<Shop[Name]>;

/** Changes of single keys of an option map, which leave its other keys as they are stored. */
export const inMap = <Name extends OptionMap>(map: Name, options: OptionsOf<Name>) =>
  Object.fromEntries(Object.entries(options).map(([key, value]) => [`${map}.${key}`, value])) as ShopChanges;

type Value = string | number | null;

/** Of an alert's fields those that were changed in it: somebody else may have set another while it stood open. */
export function changedIn<Values extends Record<string, Value>>(entered: Values, shown: { [Name in keyof Values]?: Value }) {
  const wasChanged = ([name, value]: [string, Value]) => String(value ?? '') !== String(shown[name] ?? '');
  return Object.fromEntries(Object.entries(entered).filter(wasChanged)) as Partial<Values>;
}
