import { moneyText } from '#records';
import type { PrintJob } from '../commands/print-job';
import { itemSize, openLargeHeading } from './docket';
import { closingMessage, shopHeading, soldLines } from './receipt';
import { STICKER_INDENT, stickerTitle } from './sticker';
import { dateAndTime } from './texts';

const ITEMS = [
  {
    category: 'Main meal',
    quantity: 2,
    menuname: 'Fried Chicken Noodle',
    menuprice: 18,
    extra: [{ title: 'Size', name: 'Normal', price: 0 }],
    adjust: [{ name: 'Monday special', amount: -6 }],
  },
  {
    category: 'Drink',
    quantity: 1,
    menuname: 'Tap Beers',
    menuprice: 8,
    extra: [
      { title: 'Cup', name: '500ML', price: 7 },
      { title: 'Flavour', name: 'Ale with Sour, Tart & Funky', price: 0 },
    ],
  },
];

const dateLine = (job: PrintJob, now: Date) =>
  job
    .size('normal')
    .bold(false)
    .align('left')
    .line(`\nDate: ${dateAndTime(now)}\n`);

export function sampleReceipt(job: PrintJob, now: Date) {
  const contact = '+61200000000\nRestaurant address display here\n';
  shopHeading(job, 'Restaurant Name');
  job.line(job.usb ? contact : `\n${contact}\n`);
  job.bold(job.usb).size('large').line('Table. 100\n').line('#123456');
  dateLine(job, now);
  soldLines(job, ITEMS, false, () => true);
  job.rule().line().columns('Subtotal', moneyText(45));
  job.bold().columns('Total', moneyText(45));
  job.columns('*GST included', moneyText(45 / 11));
  job.rule().line().columns('Cash', moneyText(50)).columns('Change', moneyText(5));
  closingMessage(job);
  job.end(5);
}

export function sampleDocket(job: PrintJob, now: Date) {
  const { type, categoryprint, optiontitleprint } = job.printer;
  if (type !== 'Bluetooth') job.buzzer();
  openLargeHeading(job.line('\n\n')).line('Table. 100').line().line('#123456');
  dateLine(job, now);
  for (const { category, quantity, menuname, extra } of ITEMS) {
    if (categoryprint) job.size('normal').line(`[${category}]`);
    itemSize(job);
    job.line(`${quantity} x ${menuname}`);
    for (const { title, name } of extra) job.line(`  > ${optiontitleprint ? `${title} - ` : ''}${name}`);
    job.line('\n');
  }
  job.line('\nNote: Order note here.').endForKitchen(5);
}

export function sampleSticker(job: PrintJob) {
  stickerTitle(job.codepage(), 'FLAT WHITE');
  for (const choice of ['Large', 'Add 2 Shots', 'Soy Milk']) job.line(`${STICKER_INDENT}+ ${choice}`);
  job.line().line(`${STICKER_INDENT}* Alex`);
  job.align('center').line('ORDER NO: 50').line().endForKitchen(3);
}
