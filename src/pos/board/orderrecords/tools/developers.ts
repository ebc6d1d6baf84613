import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database } from '#platform';
import { Messages } from '#ui';
import type { Contacts } from '../paper/contacts';
import type { BoardScreen } from '../board-screen';

/** Fetches the tools of developers and the platform's staff. Nobody in a shop needs them. */
export class Developers {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);

  constructor(
    private readonly screen: BoardScreen,
    private readonly contacts: Contacts,
  ) {}

  async tools() {
    const { DeveloperTools } = await import('./developer-tools');
    return new DeveloperTools(this.gv, this.db, this.messages, this.screen, this.contacts);
  }
}
