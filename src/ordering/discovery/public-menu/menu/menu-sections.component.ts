import { booleanAttribute, Component, inject, input } from '@angular/core';
import { orderTypeIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { PublicMenu } from './public-menu';

/** The page's menu: each category with its items. */
@Component({
  selector: 'app-menu-sections',
  imports: [UiModule],
  templateUrl: './menu-sections.component.html',
  styleUrl: './menu-sections.component.scss',
  host: { '[class.plain]': 'plain()' },
})
export class MenuSectionsComponent {
  /** Rows in place of cards. */
  readonly plain = input(false, { transform: booleanAttribute });
  protected readonly menu = inject(PublicMenu);
  protected readonly icons = orderTypeIcons;
}
