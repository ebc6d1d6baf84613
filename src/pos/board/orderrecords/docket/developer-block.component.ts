import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { toDate } from '#records';
import { UiModule } from '#ui/controls';
import { CardPart } from './card-part';

@Component({
  selector: 'app-developer-block',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @let order = docket();
    @let detail = order.detail;
    <button class="tool" [attr.aria-expanded]="!!order.devTool" (click)="ask('toggleDevTool')">Developer</button>
    @if (order.devTool) {
      @if (detail.confirmed; as stamp) {
        <p>
          <ion-badge color="success">Confirmed</ion-badge> {{ stamp.name && 'by ' + stamp.name }}
          @if (detail.cooktime) {
            <ion-badge color="medium">cooktime: {{ detail.cooktime }}</ion-badge>
          }
          {{ toDate(stamp.time) | date: 'h:mm:ss a, d/MMM' }}
        </p>
      }
      @if (detail.canceled; as stamp) {
        <p>
          <ion-badge color="danger">Cancelled</ion-badge> {{ stamp.name && 'by ' + stamp.name }}
          @if ((stamp.stateWas ?? -1) >= 0) {
            <ion-badge color="medium">stateWas{{ stamp.stateWas }}</ion-badge>
          }
          {{ toDate(stamp.time) | date: 'h:mm:ss a, d/MMM' }}
        </p>
      }
      <p>
        @if (detail.state > 0) {
          <ion-button color="light" [disabled]="detail.state !== 1" (click)="ask('doubleCheck')">Notify</ion-button>
        }
        <ion-button color="light" (click)="ask('callshop')"><ion-icon slot="start" name="call" />{{ detail.shopname }}</ion-button>
        <ion-button color="light" (click)="ask('markAsPaid')">Paid</ion-button>
        <ion-button color="light" (click)="ask('changeOrderStateManually')">State</ion-button>
        <ion-button color="light" (click)="ask('getiteminfo')">Item</ion-button>
        <ion-button color="light" (click)="ask('getdocketinfo')">Order</ion-button>
        <input
          #picker
          type="datetime-local"
          aria-label="Order date"
          [value]="placed() | date: 'yyyy-MM-ddTHH:mm'"
          (change)="picker.value && ask('changeCreatedDateOrder', picker.value)"
        />
      </p>
    }
  `,
  styles: `
    @use 'tool';
    :host {
      display: block;
      padding-inline: 6px;
    }
    p {
      display: flex;
      flex-wrap: wrap;
      gap: var(--sv-8);
      align-items: center;
      margin: 0 var(--sv-8) var(--sv-8);
      font-size: var(--sv-s);
    }
    input {
      min-height: 44px;
    }
  `,
})
export class DeveloperBlockComponent extends CardPart {
  protected readonly toDate = toDate;
  protected readonly placed = computed(() => toDate(this.docket().orderinfo.orderdate));
}
