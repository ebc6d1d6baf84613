/*
 * Frames projected content in a card and limits its height when the list is long and not open.
 * Whether it is open is the parent's to keep: taps on the heading or the fade only emit `toggled`,
 * and nothing changes until isOpen comes back with the new value. The cut is made by CSS alone, so
 * the hidden rows are still rendered.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { UiModule } from '#ui/controls';

/**
 * A list of 10 is still shown whole; from 11 on it can be cut.
 */
const SHORT_LIST = 10;

/** A card whose list is cut off, when it is long, until it is opened. What has `tools` stands beside the heading. */
@Component({
  selector: 'app-long-card',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sv-card', role: 'region', '[attr.aria-label]': 'heading()', '[class.cut]': 'isCut()' },
  template: `
    <header>
      <button type="button" [attr.aria-expanded]="!isCut()" (click)="toggled.emit(!isOpen())">
        {{ heading() }}
        @if (remark()) {
          <small class="sv-help">({{ remark() }})</small>
        }
        @if (isLong()) {
          <ion-icon aria-hidden="true" [name]="isOpen() ? 'chevron-up' : 'chevron-down'" />
        }
      </button>
      <ng-content select="[tools]" />
    </header>
    <ng-content />
    @if (isCut()) {
      <button type="button" class="fade" aria-label="Show all" (click)="toggled.emit(true)">
        <ion-icon aria-hidden="true" name="chevron-down" />
      </button>
    }
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      overflow: hidden;
    }
    :host(.cut) {
      max-height: 500px;
    }
    header {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
    }
    button {
      display: flex;
      gap: var(--sv-4);
      align-items: center;
      min-height: var(--sv-tap);
      font-size: var(--sv-l);
      font-weight: 750;
    }
    .fade {
      position: absolute;
      inset: auto 0 0;
      justify-content: center;
      width: 100%;
      height: 50px;
      background: linear-gradient(transparent, var(--sv-surface) 60%);
    }
  `,
})
export class LongCardComponent {
  readonly heading = input.required<string>();
  readonly remark = input<string>();
  /**
   * Given by the parent, since the card doesn't count the rows projected into it. A wrong number
   * would cut a short list or leave a long one uncut.
   */
  readonly count = input.required<number>();
  /**
   * Left out, it counts as closed.
   */
  readonly isOpen = input<boolean>();
  /**
   * Carries the wanted state and not just the fact of a tap. The heading sends the opposite of
   * isOpen, also for a short list, and the fade always sends true.
   */
  readonly toggled = output<boolean>();

  protected readonly isLong = computed(() => this.count() > SHORT_LIST);
  /**
   * A short list is never cut, whatever isOpen says, so aria-expanded is true for it. For a long
   * one this sets the class that caps the card at 500px and shows the fade.
   */
  protected readonly isCut = computed(() => this.isLong() && !this.isOpen());
}
