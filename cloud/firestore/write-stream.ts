import type { Outlet, Stream } from './channel-session';
import type { Client } from './client';
import { parseWrites } from './write-parser';

/** One message is one commit and gets one answer. The first that fails ends the stream; the client sends the later ones again. */
export class WriteStream implements Stream {
  private answers = 0;

  constructor(
    readonly client: Client,
    private readonly outlet: Outlet,
  ) {}

  async receive(message: Record<string, unknown>) {
    const writes = parseWrites(this.client.store.root, message['writes']);
    if (!writes.length) {
      // Without writes it is the greeting or, later, the farewell.
      if (!this.answers) this.answer({});
      return;
    }
    const result = await this.client.commit(writes, () => this.outlet.isOpen);
    if (result) this.answer(result);
  }

  close() {}

  private answer(result: object) {
    this.outlet.send({ streamId: '0', streamToken: btoa(String(++this.answers)), ...result });
  }
}
