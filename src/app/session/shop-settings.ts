import type { Shop } from '#records';
import type { GlobalState } from '../global-state';

/** The shop's settings as `gv` holds them. `ownTerminal` is this device's card terminal, which goes before the shop's default. */
export function shopSettings(shop: Shop, ownTerminal: string | null) {
  const printers = Array.isArray(shop.printer_setting) ? shop.printer_setting : [];
  const terminals = shop.EFTPOS ?? { mode: null, detail: null };
  return {
    POSTYPE: shop.POSTYPE || null,
    EFTPOSDATA: { ...terminals, ...(ownTerminal && terminals.detail && { detail: { ...terminals.detail, defaultDeviceID: ownTerminal } }) },
    payoutBoard: terminals.mode === 'servora' ? 'servora' : null,
    printer_setting: printers,
    autostickerprint: printers.filter(printer => printer.sticker).length,
    autoordernoprint: printers.filter(printer => printer.ordernumber).length,
    autokitchenprint: shop.printer_autokitchen ? true : null,
    skipStatusCategory: shop.skipStatusCategory || '',
    preventSkipStatus: !!shop.preventSkipStatus,
    printTimer: !!shop.printTimer,
    autoConfirmSkipUnpaid: !!shop.autoConfirmSkipUnpaid,
    canceledOrderDocketPrint: !!shop.canceledOrderDocketPrint,
    entireCancelDocketPrint: !!shop.entireCancelDocketPrint,
    refundIgnoreFeature: !!shop.refundIgnoreFeature,
    autoRemovePaidDocketWhenDone: shop.autoRemovePaidDocketWhenDone !== false,
    saveDocketAndBillWhenAllPaid: !!shop.saveDocketAndBillWhenAllPaid,
    autoBackWhenAllPaid: !!shop.autoBackWhenAllPaid,
  } satisfies Partial<GlobalState>;
}
