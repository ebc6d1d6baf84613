import { type Bill, type ChartSeries, type Order, readable, roundToCent, type SalesFigures } from '..';
import { figuresOfBill } from './bills';
import { addSales, isSale, saleOf } from './orders';
import type { Stored } from './reading';
import { DETAIL_LISTS, sumOfFigures } from './sum';
import { type ShopMenu, unsoldOf } from './unsold';

/** The orders placed and the bills stored in one business day, oldest first. */
export interface DayTrade {
  orders: Stored<Order>[];
  bills: Stored<Bill>[];
}

const HOURS = Array.from({ length: 24 }, (_, hour) => hour);

/** A document that cannot be read is left out whole, and counted in `leftOut`. */
export function figuresOfDay(trade: DayTrade, shop: ShopMenu & { resettime: number }): SalesFigures {
  const orders = readable(trade.orders, order => (isSale(order.data) ? [saleOf(order)] : []));
  const bills = readable(trade.bills, figuresOfBill);
  const sales = orders.flat();

  const figures = sumOfFigures(bills.map(bill => bill.figures));
  for (const list of DETAIL_LISTS) figures[list].reverse();
  addSales(figures, sales, shop.categories);

  const hours = HOURS.map(hour => (hour + shop.resettime) % 24);
  const byHour = <Sold extends { at: Date }>(sold: Sold[], amountOf: (one: Sold) => number) =>
    hours.map(hour => roundToCent(sold.reduce((sum, one) => sum + (one.at.getHours() === hour ? Math.max(amountOf(one), 0) : 0), 0)));
  return {
    ...figures,
    // Within a day a bill of nothing is the lowest, until the next one comes.
    lowestBill: bills.reduce((lowest, { figures: { lowestBill } }) => (lowest ? Math.min(lowest, lowestBill) : lowestBill), 0),
    unsoldMenulist: unsoldOf(figures.moneyData.data, shop),
    barChartLabels: hours.map(hour => (hour < 12 ? `AM ${hour}` : `PM ${hour % 12 || 12}`)),
    barChartData: [
      series(
        'Item ',
        '#222428',
        byHour(sales, sale => sale.itemTotal),
      ),
      series(
        'Plate ',
        '#FF7952',
        byHour(bills, bill => bill.plateTotal),
      ),
    ],
    leftOut: trade.orders.length - orders.length + trade.bills.length - bills.length,
  };
}

const series = (label: string, backgroundColor: string, data: number[]): ChartSeries => ({
  data,
  label,
  barThickness: 15,
  backgroundColor,
  hoverBackgroundColor: '',
  borderColor: '',
});
