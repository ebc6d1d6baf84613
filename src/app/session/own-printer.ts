import type { PrinterSetting } from '#records';

const isSamePrinter = (one: PrinterSetting, other: PrinterSetting) =>
  one.type === other.type && one.ip === other.ip && one.serialNumber === other.serialNumber;

/** What this device's printer is called once the shop's list has changed. One that has left the list keeps its name. */
export function ownPrinterNow(selected: string | null, before: PrinterSetting[], now: PrinterSetting[]): string | null {
  const isIn = (list: PrinterSetting[], wanted: string | null) => list.some(({ name }) => name === wanted);
  const own = before.find(({ name }) => name === selected);
  if (!own || isIn(now, selected)) return selected;
  return now.find(printer => isSamePrinter(printer, own) && !isIn(before, printer.name))?.name ?? selected;
}
