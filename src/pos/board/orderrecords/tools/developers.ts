import { BoardPart } from '../board-part';
import type { Contacts } from '../paper/contacts';

/** Fetches the tools of developers and the platform's staff. Nobody in a shop needs them. */
export class Developers extends BoardPart {
  constructor(private readonly contacts: Contacts) {
    super();
  }

  async tools() {
    const { DeveloperTools } = await import('./developer-tools');
    return new DeveloperTools(this.gv, this.db, this.messages, this.screen, this.contacts);
  }
}
