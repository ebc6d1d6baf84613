import { Component } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { constructOutline } from 'ionicons/icons';

@Component({
  selector: 'app-placeholder',
  imports: [IonBackButton, IonButtons, IonContent, IonHeader, IonIcon, IonMenuButton, IonTitle, IonToolbar],
  templateUrl: './placeholder.page.html',
})
export class PlaceholderPage {
  readonly icon = constructOutline;
  readonly heading: string;
  readonly isHome: boolean;

  constructor({ snapshot }: ActivatedRoute) {
    this.heading = snapshot.data['heading'];
    this.isHome = snapshot.parent?.routeConfig?.path === 'home';
  }
}
