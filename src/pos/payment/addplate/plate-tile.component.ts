import { ChangeDetectionStrategy, Component, input, model } from '@angular/core';
import type { PlateItem } from '#records';
import { MAX_QUANTITY } from '#records/lines';
import { UiModule } from '#ui/controls';
import { typedCount } from '#ui/count-field';

/** One kind of plate with its count, which is stepped or typed onto the plate. */
@Component({
  selector: 'app-plate-tile',
  imports: [UiModule],
  template: `
    @let name = plate().name;
    <label class="plate" [style.background-color]="plate().color || '#dfdfdf'">
      <input
        #field
        inputmode="numeric"
        [attr.aria-label]="name + ' plates'"
        [value]="count() || ''"
        (focus)="enterPlateCount(field)"
        (input)="plateChanged(field)"
        (keyup.enter)="field.blur()"
        (blur)="inputBlur(field)"
      />
    </label>
    @if (named()) {
      <span class="name">{{ plate().showname ? name : '' }}</span>
    }
    <b class="sv-money">\${{ plate().price || 0 }}</b>
    <div class="sv-step">
      <ion-button color="light" [attr.aria-label]="'Fewer ' + name" [disabled]="!count()" (click)="delPlateCount()">
        <ion-icon slot="icon-only" name="remove" />
      </ion-button>
      <ion-button color="dark" [attr.aria-label]="'More ' + name" (click)="addPlateCount()">
        <ion-icon slot="icon-only" name="add" />
      </ion-button>
    </div>
  `,
  styleUrl: './plate-tile.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PlateTileComponent {
  readonly plate = input.required<PlateItem>();
  readonly count = model.required<number>();
  /** Keeps room for a name, so that the tiles of a row line up. */
  readonly named = input(false);

  protected delPlateCount() {
    this.count.set(Math.max(this.count() - 1, 0));
  }

  protected addPlateCount() {
    this.count.set(Math.min(this.count() + 1, MAX_QUANTITY));
  }

  protected enterPlateCount(field: HTMLInputElement) {
    field.value = '';
  }

  protected plateChanged(field: HTMLInputElement) {
    field.value = String(typedCount(field.value.replace(/\D/g, ''), MAX_QUANTITY) || '');
  }

  protected inputBlur(field: HTMLInputElement) {
    this.count.set(Number(field.value));
    field.value = String(this.count() || '');
  }
}
