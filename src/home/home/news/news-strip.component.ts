/*
 * Shows news posts as slides, each of them a button that hands its post's id to the parent through
 * `open`. It neither fetches nor navigates itself.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { chevronForward, megaphone } from 'ionicons/icons';
import type { Doc } from '#platform';
import type { NewsPost } from '#records';
import { useIcons } from '#ui';
import { type SlideOptions, SlidesComponent } from '#ui/slides';

// The template asks for icons by name, so they are registered before it renders; `chevronForward`
// answers to "chevron-forward".
useIcons({ chevronForward, megaphone });

@Component({
  selector: 'app-news-strip',
  imports: [IonIcon, SlidesComponent],
  template: `
    <app-slides [options]="options()">
      @for (post of posts(); track post.id) {
        <div>
          <button (click)="open.emit(post.id)">
            <ion-icon name="megaphone" color="pointorange" aria-hidden="true" />
            <span>
              <small>{{ post.data.subtitle || 'News' }}</small>
              <strong>{{ post.data.title || 'New notice' }}</strong>
            </span>
            <ion-icon name="chevron-forward" color="medium" aria-hidden="true" />
          </button>
        </div>
      }
    </app-slides>
  `,
  styleUrl: './news-strip.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class NewsStripComponent {
  /**
   * Signal inputs compare by reference: pass a new array to show a change, as a push into the old
   * one goes unnoticed.
   */
  readonly posts = input.required<Doc<NewsPost>[]>();
  readonly options = input.required<SlideOptions>();
  readonly open = output<string>();
}
