import type { GlobalVarService } from '#app';
import type { Database } from '#platform';
import type { Docket } from '#pos/orders';
import { type Changes, isPlatformStaff, type Order, type OrderLine, orderPath, OrderState, toDate } from '#records';
import type { OrderFields } from '#records/confirm';
import { type Messages, rich, tellFailure } from '#ui';
import type { BoardScreen } from '../board-screen';
import type { Contacts } from '../paper/contacts';

const LISTING = 'text-left max-height';
const RULE = '-'.repeat(65);

const isNested = (value: unknown): value is object => typeof value === 'object' && value !== null;
const entriesOf = (value: object): [string, unknown][] => Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1));
const textOf = (value: unknown) =>
  typeof value === 'string' ? value : isNested(value) && 'seconds' in value ? String(toDate(value as never)) : JSON.stringify(value);

function fieldRow([key, value]: [string, unknown]) {
  if (Array.isArray(value)) return rich`&emsp;${key}: length ${value.length}<br>`;
  if (!isNested(value) || 'seconds' in value) return rich`&emsp;${key}: ${textOf(value)}<br>`;
  return rich`&emsp;${key}<br>${entriesOf(value).map(([name, inner]) => rich`&emsp;&emsp;↳ ${name}: ${textOf(inner)}<br>`)}`;
}

const section = ([key, value]: [string, unknown]) =>
  rich`<b>${key}</b><br>${isNested(value) ? entriesOf(value).map(fieldRow) : rich`&emsp;${textOf(value)}<br>`}${RULE}<br>`;

const listing = (record: object) => rich`${entriesOf(record).map(section)}`;

const REPAIR_HELP = `Enter the id of one docket of the group bill that was processed correctly. Every docket in its orderkeyArr gets its \
orderinfo.paid, ordernoArr, orderkeyArr, stateArr, paydate and groupbill.

Careful: if that order is finished (processdone), its detail.processdone, state, tablenowas, tableno and dineinno are set as well.`;

function groupFields({ orderinfo, detail }: Order): Changes<Order> {
  const fields = {
    'orderinfo.paid': orderinfo.paid,
    'orderinfo.billKey': orderinfo.billKey,
    'orderinfo.groupbill': orderinfo.groupbill,
    'orderinfo.orderkeyArr': orderinfo.orderkeyArr,
    'orderinfo.ordernoArr': orderinfo.ordernoArr,
    'orderinfo.stateArr': orderinfo.stateArr,
    'orderinfo.paydate': orderinfo.paydate,
    ...(detail.processdone && {
      'detail.processdone': detail.processdone,
      'detail.state': detail.state,
      'detail.tablenowas': detail.tablenowas ?? null,
      'detail.tableno': detail.tableno ?? null,
      'detail.dineinno': detail.dineinno ?? null,
    }),
  } satisfies Changes<Order>;
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Changes<Order>;
}

const STATES = [
  { label: 'Done (0)', value: OrderState.done },
  { label: 'Ready (3)', value: OrderState.ready },
  { label: 'Preparing (2)', value: OrderState.preparing },
  { label: 'New (1)', value: OrderState.new },
  { label: 'Cancel (-1)', value: OrderState.cancelled },
];

/** What developers have on a docket: a look at its stored fields, some of them set by hand, and the repair of a bill's other dockets. */
export class DeveloperTools {
  constructor(
    private readonly gv: GlobalVarService,
    private readonly db: Database,
    private readonly messages: Messages,
    private readonly screen: BoardScreen,
    private readonly contacts: Contacts,
  ) {}

  getiteminfo(lines: OrderLine[]) {
    const view = { header: 'item', message: listing(lines), cssClass: LISTING, buttons: ['Close'] };
    return this.screen.ask('inspector', () => this.messages.alert(view));
  }

  async getdocketinfo({ orderkey, orderinfo }: Docket) {
    try {
      const message = listing((await this.db.get(orderPath(orderkey))) ?? {});
      const view = { header: `#${orderinfo.orderno || ' - '}`, message, cssClass: LISTING, buttons: ['Copy Orderkey', 'Close'] };
      if (await this.screen.ask('inspector', () => this.messages.alert(view))) await this.contacts.copyClipboard(orderkey);
    } catch (error) {
      tellFailure(this.messages, 'The order could not be read.', error);
    }
  }

  async markAsPaidDatas() {
    const answer = await this.screen.ask('repair', () =>
      this.messages.form({
        header: 'Mark as paid with datas',
        subHeader: '(dev)',
        message: REPAIR_HELP,
        fields: { docketid: { placeholder: 'Docket id' } },
        buttons: ['Cancel', 'Mark as paid All Group Dockets'],
      }),
    );
    if (!answer) return;
    const id = answer.values.docketid.trim();
    if (!id) return this.screen.presentToast('Please enter Docket id which is processed successfully');
    try {
      await this.db.transaction(async transaction => {
        const source = await transaction.get(orderPath(id));
        const paths = (source?.orderinfo.orderkeyArr ?? []).map(key => orderPath(key));
        const orders = await Promise.all(paths.map(path => transaction.get(path)));
        for (const [at, path] of paths.entries()) if (source && orders[at]) transaction.update(path, groupFields(source));
      });
    } catch (error) {
      console.warn('The group payment was not repaired.', error);
      this.screen.presentToast('Error');
    }
  }

  async changeOrderStateManually(order: Docket) {
    if (!isPlatformStaff(this.gv.user)) return;
    const state = await this.screen.ask('order state', () =>
      this.messages.choose<OrderState>({
        header: 'Order State',
        message: 'Manually update detail.state only\n Update carefully considering side effects',
        options: STATES,
        ok: 'Update',
      }),
    );
    if (state != null) await this.override(order, { 'detail.state': state });
  }

  async changeCreatedDateOrder(picked: string | Date | null | undefined, order: Docket) {
    const date = toDate(picked);
    if (!date) return;
    const ask = () => this.messages.confirm({ header: 'Change date?', message: String(date), ok: 'Update' });
    if (await this.screen.ask('order date', ask)) await this.override(order, { 'orderinfo.orderdate': date });
  }

  /** Nothing else follows from it. */
  private async override({ orderkey }: Docket, fields: OrderFields) {
    await this.db.update(orderPath(orderkey), fields).catch(error => tellFailure(this.messages, 'The order was not changed.', error));
  }
}
