import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { eyeOffOutline, gridOutline } from 'ionicons/icons';
import { isPlatformStaff } from '#records';
import type { AppComponent } from '../app.component';
import { GlobalVarService } from '../global-var.service';
import { DeveloperMenuComponent } from './developer-menu.component';
import { type Entry, sectionsFor } from './entries';

/** What stands in the drawer. Its actions are the root component's. */
@Component({
  selector: 'app-side-menu',
  imports: [IonIcon, DeveloperMenuComponent],
  templateUrl: './side-menu.component.html',
  styleUrls: ['./rows.scss', './side-menu.component.scss'],
})
export class SideMenuComponent {
  @Input({ required: true }) app!: AppComponent;
  /** A page was chosen. */
  @Output() readonly leave = new EventEmitter<void>();

  readonly gv = inject(GlobalVarService);
  private readonly nav = inject(NavController);
  private readonly platform = inject(Platform);
  readonly icons = { secret: eyeOffOutline, columns: gridOutline };

  get sections() {
    return sectionsFor(this.gv.user);
  }

  get showsDeveloperMenu() {
    return isPlatformStaff(this.gv.user);
  }

  get hasRoomForColumns() {
    return this.platform.width() >= 400;
  }

  choose({ url, action }: Entry) {
    if (action === 'signin') void this.app.signin();
    if (action === 'share') void (this.gv.nativeShell ? this.app.shareApp() : this.app.copyLink());
    if (url) this.open(url);
  }

  open(url: string) {
    this.app.selectedMenu = url;
    this.leave.emit();
    void this.nav.navigateRoot(url);
  }
}
