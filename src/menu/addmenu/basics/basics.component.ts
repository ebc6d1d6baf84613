/*
 * Takes what is typed as the name or category into the menu item and has `Basics` work out what
 * depends on it, such as slugs and the duplicate check.
 */
import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { Images } from '../images/images';
import { EditorSection } from '../section';
import type { Basics } from './basics';

/** Status, name, images, description and category. */
@Component({
  selector: 'app-editor-basics',
  imports: [UiModule],
  templateUrl: './basics.component.html',
  styleUrl: './basics.component.scss',
  host: { class: 'stack' },
})
export class BasicsComponent extends EditorSection {
  @Input({ required: true }) basics!: Basics;
  @Input({ required: true }) images!: Images;

  protected readonly longestDescription = 1000;
  protected kitchennameToggle = false;

  protected nameChange(name: string) {
    this.menu.name = name;
    // Reads the name from the item, so the assignment has to come first; `dupChk` gets the typed
    // text itself.
    this.basics.makelower(this.menu);
    this.basics.dupChk(name);
  }

  protected categoryChange(category: string) {
    this.menu.category = category;
    this.basics.menucategoryChange();
  }
}
