import { type Changes, fieldChange, type KdsOptions, type ServiceType, type Shop } from '#records';

/** The switches of the options popover, as they stand in a shop that has never set them. */
const switches = {
  itemcontrol: false,
  doubleTap: false,
  menuTap: true,
  doubleTapItem: true,
  fromTopToBottom: false,
  showDupItemCount: false,
  separateDocketPrint: false,
  separateBar: false,
  showpax: false,
  paidBar: false,
  leftRightArrow: false,
  categoryordering: false,
  categorylabel: false,
  manualReloadButton: false,
  itemshowtime: true,
  fullCoveredColor: false,
  showOrgName: true,
  itemshowimage: false,
  kdssound: false,
  optLabelType: false,
  headerColor: false,
};

export type Switch = keyof typeof switches;
const switchNames = Object.keys(switches) as Switch[];
const serviceTypes: ServiceType[] = ['takeaway', 'dinein', 'delivery'];

/** The shop's `KDS_options` with every gap filled. Never changed in place. */
export interface KitchenOptions extends Omit<KdsOptions, Switch>, Record<Switch, boolean> {
  /** An empty text is no colour. */
  headerColorOrdertype: Record<ServiceType, string>;
  /** 1 to 3; 0 is the usual width. */
  docketWidthLevel: number;
}

export function optionsOf(stored: KdsOptions | null | undefined): KitchenOptions {
  const { takeaway, dinein, delivery } = stored?.headerColorOrdertype ?? {};
  return {
    ...stored,
    ...(Object.fromEntries(switchNames.map(name => [name, stored?.[name] ?? switches[name]])) as typeof switches),
    headerColorOrdertype: { takeaway: takeaway ?? '', dinein: dinein ?? '', delivery: delivery ?? '' },
    docketWidthLevel: stored?.docketWidthLevel ?? 0,
  };
}

/** One path for each option that was changed, so that what others have set meanwhile stays. */
export function optionChanges(before: KitchenOptions, after: KitchenOptions): Changes<Shop> {
  const changes = [
    ...switchNames.filter(name => before[name] !== after[name]).map(name => fieldChange<Shop>(`KDS_options.${name}`, after[name])),
    ...serviceTypes
      .filter(type => before.headerColorOrdertype[type] !== after.headerColorOrdertype[type])
      .map(type => fieldChange<Shop>(`KDS_options.headerColorOrdertype.${type}`, after.headerColorOrdertype[type])),
    before.docketWidthLevel !== after.docketWidthLevel && { 'KDS_options.docketWidthLevel': after.docketWidthLevel },
  ];
  return Object.assign({}, ...changes);
}
