import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

/** Its address brings no order with it, so there is nothing to show. A customer's confirmation is part of the cart. */
@Component({ selector: 'app-done', imports: [IonContent], template: '<ion-content />' })
export class DonePage {}
