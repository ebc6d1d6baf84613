import { type GlobalVarService, isBarred } from '#app';
import { isOwnerOrManager, isPlatformStaff, type Shop } from '#records';

/** Which of the detail's tools somebody gets. */
export interface ItemViewer {
  staff: boolean;
  /** Staff of a pay-first shop are taking an order: no picture and no description. */
  compact: boolean;
  editsMenu: boolean;
  marksSoldout: boolean;
  seesKitchenName: boolean;
  countsChoices: boolean;
  writesNote: boolean;
  tagsNote: boolean;
}

type Device = Pick<GlobalVarService, 'user' | 'clientTablet' | 'currentScreenUrl' | 'directorder'>;

/** The self-order tablet is signed in as staff, but guests hold it. */
export function viewerOf(gv: Device, shopkey: string, shop: Shop, POSTYPE: Shop['POSTYPE']): ItemViewer {
  const { user } = gv;
  const staff = !!user?.shopkey && user.shopkey === shopkey && !isBarred(user);
  const onTablet = gv.clientTablet || !!gv.currentScreenUrl?.includes('/clienttablet');
  const compact = POSTYPE === 'prepay' && !!gv.directorder;
  const insider = !onTablet && (staff || isPlatformStaff(user));
  return {
    staff,
    compact,
    editsMenu: compact ? !onTablet && (!!user?.developer || isOwnerOrManager(user?.shopowner)) : insider,
    marksSoldout: staff && !onTablet,
    seesKitchenName: staff && !onTablet,
    countsChoices: !!user?.developer,
    writesNote: (staff && !onTablet) || !shop.cart_option?.disableMenunote,
    tagsNote: insider,
  };
}
