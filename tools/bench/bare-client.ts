// Speaks the database's protocol without the SDK and keeps no document, so the time that it takes is the cloud's.
import { toValue, toWrite } from '../../cloud/firestore/plain';

const operators = { '==': 'EQUAL', '<': 'LESS_THAN', '>': 'GREATER_THAN', 'array-contains': 'ARRAY_CONTAINS' };

export type Condition = [field: string, operator: keyof typeof operators, value: unknown];

export interface Question {
  collection: string;
  where: Condition[];
  orderBy?: [field: string, direction: 'asc' | 'desc'];
}

/**
 * Conditions are wrapped in an AND even if there is just one. Without `orderBy` the key is
 * undefined and `JSON.stringify` drops it.
 */
const structured = ({ collection, where, orderBy }: Question) => ({
  from: [{ collectionId: collection }],
  where: {
    compositeFilter: {
      op: 'AND',
      filters: where.map(([fieldPath, op, value]) => ({ fieldFilter: { field: { fieldPath }, op: operators[op], value: toValue(value) } })),
    },
  },
  orderBy: orderBy && [{ field: { fieldPath: orderBy[0] }, direction: orderBy[1] === 'asc' ? 'ASCENDING' : 'DESCENDING' }],
});

export class BareClient {
  private readonly database: string;
  /**
   * Document names in writes and the parent of queries both start from this path.
   */
  private readonly root: string;

  constructor(
    private readonly origin: string,
    project: string,
    private readonly token?: string,
  ) {
    this.database = `projects/${project}/databases/(default)`;
    this.root = `${this.database}/documents`;
  }

  /** Ms from asking for a live query, on a connection that is open, until its whole result has arrived. */
  async timeOfQuery(question: Question): Promise<number> {
    const address = `${this.origin}/google.firestore.v1.Firestore/Listen/channel?VER=8&database=${this.database}`;
    // The channel takes its headers as a form field of the opening request; without a token the
    // field is empty.
    const headers = this.token ? `Authorization:Bearer ${this.token}` : '';
    const opened = await fetch(address, { method: 'POST', body: new URLSearchParams({ headers }) });
    const session = `${address}&SID=${opened.headers.get('X-HTTP-Session-Id')}`;
    // Opens the streaming response before the clock starts, so that neither this nor the handshake
    // is measured.
    const back = await fetch(session);
    const addTarget = { targetId: 2, query: { parent: this.root, structuredQuery: structured(question) } };

    const start = performance.now();
    // The question travels in a request of its own, while its results arrive on `back`.
    await fetch(session, { method: 'POST', body: new URLSearchParams({ count: '1', req0___data__: JSON.stringify({ addTarget }) }) });
    let text = '';
    for await (const part of back.body!.pipeThrough(new TextDecoderStream())) {
      // Keeps the last 300 characters, so that a marker split between two parts is still found
      // while a large result does not pile up in memory.
      text = text.slice(-300) + part;
      // "CURRENT" says that the target has caught up, so the whole result has come. The other two
      // end the wait for a query that will not get there.
      if (/"CURRENT"|"REMOVE"|"error"/.test(text)) break;
    }
    const ms = performance.now() - start;
    // Ends the session after the time is taken and before a possible throw, so it is closed for
    // refused queries too.
    await fetch(`${session}&TYPE=terminate`);
    if (!text.includes('"CURRENT"')) throw new Error(`The result was refused, or is more than one response carries: ${text.slice(-300)}`);
    return ms;
  }

  /** Ms until the update is acknowledged. */
  async timeOfUpdate(path: string, changes: object): Promise<number> {
    const start = performance.now();
    await this.commit([toWrite('update', `${this.root}/${path}`, changes)]);
    return performance.now() - start;
  }

  /**
   * All documents go into a single commit, which the database applies as a whole or not at all.
   */
  async create(documents: [path: string, data: object][]) {
    await this.commit(documents.map(([path, data]) => toWrite('create', `${this.root}/${path}`, data)));
  }

  private async commit(writes: object[]) {
    const answer = await fetch(`${this.origin}/v1/${this.root}:commit`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${this.token}` },
      body: JSON.stringify({ writes }),
    });
    // The body is read before the status is checked: it becomes the error's message, and an
    // update's time covers the complete answer.
    const text = await answer.text();
    if (!answer.ok) throw new Error(text);
  }
}
