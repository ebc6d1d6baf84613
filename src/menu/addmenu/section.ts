import { Directive, input } from '@angular/core';
import type { AddmenuPage } from './addmenu.page';

/** A part of the editor's screen. It shows the page's fields and calls its operations. */
@Directive()
export abstract class EditorSection {
  readonly editor = input.required<AddmenuPage>();

  protected get page() {
    return this.editor();
  }

  protected get menu() {
    return this.editor().item;
  }
}
