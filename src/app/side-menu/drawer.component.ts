import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { AppComponent } from '../app.component';
import { SideMenuComponent } from './side-menu.component';

/** Fetches the side menu, with its icons, once the first page is up. */
@Component({
  selector: 'app-drawer',
  imports: [SideMenuComponent],
  styles: ':host { display: contents; }',
  template: `
    @defer (on idle; on viewport) {
      <app-side-menu [app]="app" (leave)="leave.emit()" />
    } @placeholder {
      <div></div>
    }
  `,
})
export class DrawerComponent {
  @Input({ required: true }) app!: AppComponent;
  @Output() readonly leave = new EventEmitter<void>();
}
