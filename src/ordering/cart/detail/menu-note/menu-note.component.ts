import { Component, input, model } from '@angular/core';
import { UiModule } from '#ui/controls';

/** The line's note, with the shop's ready-made tags for staff. */
@Component({
  selector: 'app-menu-note',
  imports: [UiModule],
  templateUrl: './menu-note.component.html',
  styleUrl: './menu-note.component.scss',
})
export class MenuNoteComponent {
  readonly comment = model<string | null>();
  readonly hint = input('Note for menu');
  readonly tags = input<readonly string[]>([]);
  /** The shop's customers get no note field. */
  readonly off = input(false);

  has(tag: string) {
    return !!this.comment()?.includes(`${tag} `);
  }

  addtag(tag: string) {
    this.comment.update(note => `${note ?? ''}${tag} `);
  }

  delkeyword(tag: string) {
    this.comment.update(note => note?.replace(`${tag} `, ''));
  }
}
