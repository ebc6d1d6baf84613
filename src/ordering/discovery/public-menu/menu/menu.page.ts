import { Component, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { MenuSectionsComponent } from './menu-sections.component';
import { PublicMenu } from './public-menu';

/** A shop's menu and nothing around it. */
@Component({
  selector: 'app-menu',
  imports: [IonContent, MenuSectionsComponent],
  providers: [PublicMenu],
  template: '<ion-content><app-menu-sections /></ion-content>',
  // The last dish can be scrolled above the way to the cart.
  styles: 'ion-content { --padding-bottom: 112px; }',
})
export class MenuPage implements OnInit {
  private readonly route = inject(ActivatedRoute);
  private readonly menu = inject(PublicMenu);

  ngOnInit() {
    void this.menu.open(this.route.snapshot.paramMap.get('shopkey') ?? '').then(() => this.menu.offerKeptCart());
  }

  ionViewWillLeave() {
    this.menu.hideTotal();
  }
}
