/*
 * Shows a table's unpaid orders and keeps them current while it is open. ngOnInit starts follow,
 * which fetches the orders, puts them into the opener's holder and plans its own next run. When
 * the order code is lacking, that chain stops and askOrderCode either starts it again or closes
 * the page. close hands the same holder back to the opener.
 */
import { DatePipe } from '@angular/common';
import { Component, DestroyRef, inject, Input, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { alertCircle, bagCheck, checkmarkDone, chevronDown, chevronUp, flame, hourglass, notifications, receipt } from 'ionicons/icons';
import { lacksOrderCode, TableOrders } from '#ordering/table-session';
import { Held } from '#platform';
import { HOUR_MS, lineKey, type Order, shownOptions, tableNumber, toDate } from '#records';
import { askOnce, Dialogs, type Inputs, MatchPipe, Messages, useIcons } from '#ui';
import { EmptyStateComponent } from '#ui/empty-state';
import { CountdownDirective } from '#ui/clock';
import { askPasscode } from '#ui/passcode';
import { type DisplayProcess, isOpen, shownStage, stages } from './progress';

useIcons({ alertCircle, bagCheck, checkmarkDone, chevronDown, chevronUp, flame, hourglass, notifications, receipt });

const LOOK_BACK_MS = 3 * HOUR_MS;
/**
 * Counted from the end of one look, successful or not, so a slow answer delays the next request
 * and the two do not overlap.
 */
const LOOK_AGAIN_MS = 3000;

/** What a table has ordered and not yet paid, as its guests see it: no prices. */
@Component({
  selector: 'app-tableorder',
  imports: [CountdownDirective, DatePipe, EmptyStateComponent, IonButton, IonIcon, IonSpinner, MatchPipe],
  templateUrl: './tableorder.page.html',
  styleUrl: './tableorder.page.scss',
})
export class TableorderPage implements OnInit {
  declare readonly opensWith: Inputs<TableorderPage, 'shopkey' | 'directorderTable', 'displayProcess' | 'orders'>;
  declare readonly closesWith: { tableorders: { list: Order[] } };

  @Input() shopkey = '';
  @Input() directorderTable?: string | number | null;
  @Input() displayProcess?: DisplayProcess;
  /** The opener's holder. Only its list is replaced, so the next opening starts with the last one. */
  @Input() orders: { list: Order[] } = { list: [] };

  private readonly tableOrders = inject(TableOrders);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held(inject(DestroyRef));
  /**
   * Cleared by the first answer that arrives. A failed look leaves it set, and the next one can
   * still clear it.
   */
  loading = true;
  /** Every head also shows its number and times. */
  orderinfoToggle = false;

  protected readonly stages = stages;
  protected readonly shownStage = shownStage;
  protected readonly shownOptions = shownOptions;
  protected readonly toDate = toDate;

  ngOnInit() {
    this.getTableorder();
  }

  /** False when there is no table to ask about. */
  getTableorder(): boolean {
    // The address may give the table as text: '5' becomes 5, while a text without a table number
    // ends here and no request is made.
    const table = tableNumber(this.directorderTable);
    if (!table) return false;
    void this.follow(table);
    return true;
  }

  private async follow(table: number) {
    try {
      const orders = await this.held.latest('orders', this.tableOrders.since(this.shopkey, table, Date.now() - LOOK_BACK_MS));
      // Done orders stay in the list until they carry a payment mark; cancelled ones are dropped.
      this.orders.list = orders.filter(isOpen);
      this.loading = false;
    } catch (error) {
      // Returns before the next look is planned, so no requests run behind the question. Other
      // errors fall through: the old list stays and is tried again.
      if (lacksOrderCode(error)) return void this.askOrderCode(table);
      console.warn("The table's orders stay as they are shown.", error);
    }
    this.held.after('next look', LOOK_AGAIN_MS, () => void this.follow(table));
  }

  private async askOrderCode(table: number): Promise<unknown> {
    const isRight = await askOnce(this.held, 'code', () =>
      askPasscode(this.messages, {
        header: 'ORDER CODE',
        message: 'Please enter the ORDER CODE of your table. Our staff can tell you.',
        placeholder: 'ORDER CODE',
        digits: true,
        buttons: ['Done'],
        verify: code => this.tableOrders.isOrderCode(this.shopkey, table, code),
        wrong: 'ORDER CODE is incorrect. Please try again.',
      }),
    );
    // A right code fetches the orders at once. Without one the page closes, since it has nothing
    // to show.
    return isRight ? this.follow(table) : this.close();
  }

  close() {
    return this.dialogs.close(this, { tableorders: this.orders });
  }

  /** Opened by its address, it knows of no table. */
  protected goHome() {
    return this.dialogs.leave(this, '/home');
  }

  /**
   * The stage of a single line, for shops that show all progress and orders that are neither done
   * nor cancelled. The index must be the line's place in the order, because lineKey builds the key
   * into itemstate from it. A line without a stored state has no stage.
   */
  protected lineStage({ detail, itemstate }: Order, index: number) {
    const followed = this.displayProcess === 4 && detail.state > 0;
    return followed ? stages.find(({ state }) => state === itemstate?.[lineKey(index)]) : undefined;
  }
}
