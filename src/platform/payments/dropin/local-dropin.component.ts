/*
 * Draws the local drop-in as an Angular component and ties it to the object that holds its state.
 * The factory gives `LocalDropin` a callback around `draw`, so that class needs no injector;
 * nothing appears until its `mount` calls the callback with a selector. The component then
 * receives that same instance as its input.
 */
import { Component, type Injector, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { card, checkmarkCircle, ellipseOutline, lockClosed, shieldCheckmark, wallet } from 'ionicons/icons';
import { draw } from '../draw';
import { CardFieldsComponent } from '../test-card/card-fields.component';
import type { DropinConfiguration, DropinOptions } from './dropin';
import { LocalDropin } from './local-dropin';

@Component({
  selector: 'app-local-dropin',
  imports: [CardFieldsComponent, IonButton, IonIcon, IonSpinner],
  templateUrl: './local-dropin.component.html',
  styleUrl: './local-dropin.component.scss',
})
class LocalDropinComponent {
  @Input({ required: true }) dropin!: LocalDropin;

  readonly icons = { card, checkmarkCircle, ellipseOutline, lockClosed, shieldCheckmark, wallet };
}

export const localDropin = (injector: Injector, configuration: DropinConfiguration, options: DropinOptions) =>
  new LocalDropin(configuration, options, (dropin, selector) => draw(injector, LocalDropinComponent, selector, { dropin }));
