/*
 * Shows the photos of one review and keeps track of which one is in view. The opener gives the
 * starting index, which is copied once, and the arrows then move the copy. A downward pull or the
 * close method ends the dialog without a result.
 */
import { Component, inject, Input, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { chevronBack, chevronForward, close } from 'ionicons/icons';
import { withheld } from '#records/review';
import { Dialogs, type Inputs, PictureDirective, useIcons } from '#ui';
import { SlidesComponent } from '#ui/slides';
import type { ReviewEntry } from '../review-entry';
import { StarsComponent } from '../stars.component';

useIcons({ chevronBack, chevronForward, close });

/** Px that a finger moves down to close the viewer. */
const PULL = 100;

/** A review's photos, on the whole screen. */
@Component({
  selector: 'app-imagepopup',
  imports: [IonButton, IonIcon, PictureDirective, SlidesComponent, StarsComponent],
  host: { class: 'sv-dark' },
  templateUrl: './imagepopup.page.html',
  styleUrl: './imagepopup.page.scss',
})
export class ImagepopupPage implements OnInit {
  declare readonly opensWith: Inputs<ImagepopupPage, 'feedback', 'imgindex'>;

  @Input({ required: true }) feedback!: ReviewEntry;
  @Input() imgindex = 0;

  private readonly dialogs = inject(Dialogs);
  currentidx = 0;

  protected readonly withheld = withheld;
  protected touchedAt = 0;

  ngOnInit() {
    // Inputs are not set yet while fields are initialised, so the copy has to wait for this hook.
    this.currentidx = this.imgindex;
  }

  slidePrevNext(direction: 'prev' | 'next') {
    this.currentidx += direction === 'next' ? 1 : -1;
  }

  close() {
    return this.dialogs.close(this);
  }

  protected lifted({ changedTouches, touches }: TouchEvent) {
    // Counts only when the last finger leaves. From 200 to 320 is 120 px and closes; exactly 100
    // does not.
    if (!touches.length && changedTouches[0].clientY - this.touchedAt > PULL) void this.close();
  }
}
