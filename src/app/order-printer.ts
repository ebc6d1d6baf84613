import { InjectionToken, type Type } from '@angular/core';
import type { Order, PrinterSetting } from '#records';
import type { ClaimOn } from './auto-confirm/print-claims';

/** A docket that is noted on the device, so that a reload does not lose it, and that waits to be told where to go. */
export interface OwedDocket {
  /** Those that have something of it to print. */
  printers: PrinterSetting[];
  /** Prints on some of `printers`. The others are owed nothing any more. */
  printOn(printers: PrinterSetting[]): void;
}

/** What automatic confirmation asks of the print service. Nobody waits for a job, and none throws. */
export abstract class OrderPrinter {
  /** Loads what printing needs, so that it works on without internet. */
  abstract prepare(): void;
  /** Whether a network printer takes a connection from this device. Nothing is printed. */
  abstract reaches(printer: PrinterSetting): Promise<boolean>;
  abstract oweDocket(printers: PrinterSetting[], order: Order, claimOn: ClaimOn): Promise<OwedDocket>;
  abstract printforkitchen(
    printers: PrinterSetting[],
    order: Order,
    requested?: PrinterSetting | null,
    lineNumber?: number | null,
    header?: string | null,
  ): void;
  abstract printsticker(printers: PrinterSetting[], order: Order, lineNumber?: number | null, claimOn?: ClaimOn): void;
  abstract printShortNo(
    printers: PrinterSetting[],
    number: string | number,
    shopname: string,
    title: string,
    selected: string | null,
  ): void;
}

export type OrderPrinterLoader = () => Promise<Type<OrderPrinter>>;

/** Printing stands above the session; the application module says where to fetch it. */
export const loadOrderPrinter = new InjectionToken<OrderPrinterLoader>('loadOrderPrinter');
