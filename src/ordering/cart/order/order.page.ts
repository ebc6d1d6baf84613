import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

/** The address that groups the cart and the order-placed page. It has nothing of its own to show. */
@Component({
  selector: 'app-order',
  imports: [IonContent, IonHeader, IonTitle, IonToolbar],
  template: '<ion-header><ion-toolbar><ion-title>order</ion-title></ion-toolbar></ion-header><ion-content />',
})
export class OrderPage {}
