/*
 * Draws a card whose heading folds its content. The open state lives in the shared HubView: a
 * click changes it there, a search does too, and `isOpen` follows. Closed content is hidden but
 * stays in the document, so its texts can still be read for a search.
 */
import { ChangeDetectionStrategy, Component, computed, ElementRef, inject, input, type OnDestroy } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { HubView, type SectionId } from './hub-view';
import { Masonry } from './masonry';
import { SearchedDirective } from './searched.directive';

/** One card of the hub. Without a `key` it is always open. */
@Component({
  selector: 'app-section',
  imports: [IonIcon, SearchedDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'region', '[attr.aria-label]': 'heading()', '[attr.data-key]': 'key()' },
  styleUrl: './section.component.scss',
  template: `
    <h2>
      <button [class.on]="isOpen()" [disabled]="!key()" [attr.aria-expanded]="isOpen()" (click)="view.toggleSection(key()!)">
        <span>
          <span [appSearched]="heading()"></span>
          @if (mark()) {
            &ngsp;<small [appSearched]="mark()"></small>
          }
          @if (subtitle()) {
            <span class="sv-help" [appSearched]="subtitle()"></span>
          }
        </span>
        @if (key()) {
          <ion-icon name="chevron-down" aria-hidden="true" />
        }
      </button>
    </h2>
    <div [hidden]="!isOpen()"><ng-content /></div>
  `,
})
export class SectionComponent implements OnDestroy {
  readonly key = input<SectionId>();
  readonly heading = input.required<string>();
  /** Whom it is for: "(dev)". */
  readonly mark = input<string>();
  readonly subtitle = input<string>();

  protected readonly view = inject(HubView);
  /**
   * Without a key the card counts as open and its button is disabled, so `toggleSection` is not
   * called with an undefined key.
   */
  protected readonly isOpen = computed(() => {
    const key = this.key();
    return !key || this.view.sectionToggler()[key];
  });
  private readonly masonry = inject(Masonry);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /**
   * The host element exists before its content is drawn. Its height is reported later, and again
   * when folding changes it.
   */
  constructor() {
    this.masonry.add(this.element);
  }

  /**
   * The observer is shared, so a section takes out only its own element.
   */
  ngOnDestroy() {
    this.masonry.remove(this.element);
  }
}
