import { DatePipe, DecimalPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { location, star, storefront } from 'ionicons/icons';
import { type DeliveryJob, earningOf } from '#records';
import { PricePipe, useIcons } from '#ui';
import { statusLooks } from './driver-view';

useIcons({ location, star, storefront });

@Component({
  selector: 'app-delivery-row',
  imports: [DatePipe, DecimalPipe, IonIcon, PricePipe],
  templateUrl: './delivery-row.component.html',
  styleUrl: './delivery-row.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sv-card' },
})
export class DeliveryRowComponent {
  readonly job = input.required<DeliveryJob>();
  readonly earning = computed(() => earningOf(this.job()));
  readonly status = computed(() => statusLooks[this.job().status]);
}
