import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';
import { EditorSection } from '../section';

/** Status, name, images, description and category. */
@Component({
  selector: 'app-editor-basics',
  imports: [UiModule],
  templateUrl: './basics.component.html',
  styleUrl: './basics.component.scss',
  host: { class: 'stack' },
})
export class BasicsComponent extends EditorSection {
  protected readonly longestDescription = 1000;

  protected nameChange(name: string) {
    this.menu.name = name;
    this.page.makelower(this.menu);
    this.page.dupChk(name);
  }

  protected categoryChange(category: string) {
    this.menu.category = category;
    this.page.menucategoryChange();
  }
}
