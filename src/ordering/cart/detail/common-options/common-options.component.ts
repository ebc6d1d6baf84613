import { Component, EventEmitter, Input, Output } from '@angular/core';
import { type CommonOption, commonOptionText } from '#records';
import { PictureDirective } from '#ui';

export type MarkedCommonOption = CommonOption & { selected?: boolean };

/** Ingredients as circles, which a tap crosses out. */
@Component({
  selector: 'app-common-options',
  imports: [PictureDirective],
  template: `
    <h2>Common Options</h2>
    <div>
      @for (option of options; track option) {
        <button type="button" [attr.aria-pressed]="!!option.selected" (click)="switch.emit(option)">
          @if (option.img?.url; as url) {
            <span class="circle"><img [appPicture]="url" alt="" /></span>{{ nameOf(option) }}
          } @else {
            <span class="circle"
              ><span>{{ nameOf(option) }}</span></span
            >
          }
        </button>
      }
    </div>
  `,
  styleUrl: './common-options.component.scss',
})
export class CommonOptionsComponent {
  @Input() options: MarkedCommonOption[] = [];
  @Output() readonly switch = new EventEmitter<MarkedCommonOption>();

  nameOf(option: MarkedCommonOption) {
    return option.selected ? commonOptionText(option) : option.name;
  }
}
