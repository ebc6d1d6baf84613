import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { OrderLine } from '#records';
import { cookedOptions } from './wording';

/** A line's options: as one run of text each, or every choice in a box. */
@Component({
  selector: 'app-line-options',
  template: `
    @for (option of options(); track $index) {
      <span class="option" [class.boxed]="boxed()">
        {{ option.title }}
        @for (name of option.names; track $index) {
          @if (!$first && !boxed()) {
            <span class="between"> / </span>
          }
          <span class="name">{{ name }}</span>&ngsp;
        }
      </span>
    }
  `,
  styles: `
    :host,
    .option {
      display: block;
    }
    .name {
      text-transform: capitalize;
    }
    .between {
      color: var(--sv-edge);
    }
    .boxed {
      line-height: 1.7;
    }
    .boxed .name {
      box-decoration-break: clone;
      padding: 1px 8px;
      border: 1.5px solid;
      border-radius: var(--sv-r-s);
      font-weight: 650;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LineOptionsComponent {
  readonly line = input.required<OrderLine>();
  readonly boxed = input(false);
  readonly options = computed(() => cookedOptions(this.line()));
}
