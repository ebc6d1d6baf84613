import { Component, inject, type OnInit } from '@angular/core';
import { AuthDataService } from '#app';
import { screenConfigOf } from '#records/screens';
import { UiModule } from '#ui/controls';
import type { FilePicker } from '#ui/editing';
import '../tv/icons';
import { TvDisplays } from '../tv/tv-displays';
import { SignageEditor } from './signage-editor';

/** The signage lists as the settings hub shows them. */
@Component({
  selector: 'app-digital-signage',
  imports: [UiModule],
  templateUrl: './digital-signage.component.html',
  styleUrl: './digital-signage.component.scss',
})
export class DigitalSignageComponent extends SignageEditor implements OnInit {
  private readonly authdata = inject(AuthDataService);
  private readonly tvs = inject(TvDisplays);

  get bannerloading() {
    return this.isBusy;
  }

  ngOnInit() {
    this.held.open('tvs', () => this.tvs.follow(this.shopkey, tvs => (this.connectTvList = tvs)));
    this.held.open('shop', () => this.authdata.shop$.subscribe(shop => (this.digitalSignages = screenConfigOf(shop?.data).digitalSignage)));
  }

  htmlupload(picker: FilePicker, list: number) {
    return this.onAddDigitalSignageImage(picker, list);
  }

  removeImage_list(list: number, image?: number) {
    return this.onDeleteDigitalSignageImage(list, image);
  }
}
