import { Directive, Input } from '@angular/core';
import type { Editing } from './editing';

/** A section of the form. What concerns only its own fields, it does itself. */
@Directive()
export abstract class EditorSection {
  @Input({ required: true }) editing!: Editing;

  protected get shop() {
    return this.editing.shop;
  }

  protected get menu() {
    return this.editing.item;
  }
}
