import { Directive, inject } from '@angular/core';
import { Database } from '#platform';
import { Editing } from './editing';

/** What every part of the editor needs: the item in work, which the page provides, the database and the messages. */
export abstract class EditorPart {
  readonly editing = inject(Editing);
  readonly db = inject(Database);
  readonly messages = this.editing.messages;
}

/** A section of the form. What concerns only its own fields, it does itself. */
@Directive()
export abstract class EditorSection extends EditorPart {
  protected get shop() {
    return this.editing.shop;
  }

  protected get menu() {
    return this.editing.item;
  }
}
