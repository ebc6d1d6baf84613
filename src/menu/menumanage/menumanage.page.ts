import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

/** An address with a title and nothing more; no screen leads here. */
@Component({
  selector: 'app-menumanage',
  imports: [IonContent, IonHeader, IonTitle, IonToolbar],
  template: `
    <ion-header>
      <ion-toolbar><ion-title>Menus & Categories</ion-title></ion-toolbar>
    </ion-header>
    <ion-content />
  `,
})
export class MenumanagePage {}
