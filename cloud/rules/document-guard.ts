/*
 * Answers whether a caller may get, list or write documents, by asking a compiled Ruleset. Each
 * method builds the `request`, the `resource` and a document reader from the attempt, and passes
 * them with the path's steps. A get or write concerns one known document, whereas a list is judged
 * on partly unknown documents that stand for whatever the query could return. The lookups of one
 * attempt are counted together across calls, so the operations of a batch must share the same
 * attempt object.
 */
import type { Attempt, Guard, Lookup } from '../firestore/guard';
import type { StructuredQuery } from '../firestore/wire';
import { Allowance, documentReader, documentsRoot, existing, getting, requestOf, resourceOf } from './context';
import { anyAncestors, anyId, type Step } from './match';
import { possibleDocuments } from './query-facts';
import { type Dialect, Ruleset } from './ruleset';
import { fromJson, RuleMap, Unknown } from './values';

const dialect: Dialect = {
  service: 'cloud.firestore',
  lookups: { get: getting('stored'), exists: existing('stored'), getAfter: getting('after'), existsAfter: existing('after') },
};

const lookupsPerOperation = 10;
const lookupsPerBatch = 20;

const stepsOf = (path: string) => [...documentsRoot, ...(path ? path.split('/') : [])];

/** Guards a project's documents by the text of a rules file. */
export class DocumentGuard implements Guard {
  private readonly rules: Ruleset;
  /** The operations of a batch or transaction come with the same attempt. */
  private readonly batches = new WeakMap<Attempt, Allowance>();

  constructor(source: string) {
    this.rules = new Ruleset(source, dialect);
  }

  mayGet(attempt: Attempt, path: string) {
    return this.rules.allows('get', stepsOf(path), {
      request: requestOf(attempt, 'get', {}),
      resource: resourceOf(path, attempt.stored(path)),
      document: this.reader(attempt),
    });
  }

  /** Allowed only if the rules hold for every document that the query could ever return. */
  mayList(attempt: Attempt, parent: string, { from: [from], where, limit }: StructuredQuery) {
    // A collection group may lie at any depth, so the rule that allows it has to match any
    // ancestors.
    const ancestors: Step[] = from.allDescendants ? [anyAncestors] : [];
    const path: Step[] = [...stepsOf(parent), ...ancestors, from.collectionId, anyId];
    const request = requestOf(attempt, 'list', { query: fromJson({ limit }) });
    // One reader serves all the alternatives below, so together they share the ten lookups.
    const document = this.reader(attempt);
    // `every` is true for an empty list, so possibleDocuments must yield at least one document
    // even for a filter that matches nothing.
    return possibleDocuments(where).every(data => {
      // The id is unknown, so a condition such as `key != 'hidden'` cannot be proven and the list
      // is refused.
      const resource = RuleMap.of({ data, id: new Unknown(), __name__: new Unknown() });
      return this.rules.allows('list', path, { request, resource, document });
    });
  }

  mayWrite(attempt: Attempt, path: string, after: Lookup) {
    const [resource, written] = [resourceOf(path, attempt.stored(path)), resourceOf(path, after(path))];
    // What is absent afterwards is a delete, even if nothing was stored before.
    const method = !written ? 'delete' : resource ? 'update' : 'create';
    return this.rules.allows(method, stepsOf(path), {
      request: requestOf(attempt, method, { resource: written }),
      resource,
      document: this.reader(attempt, after),
    });
  }

  private reader(attempt: Attempt, after?: Lookup) {
    // Weakly keyed, so a count can go once its attempt is no longer in use.
    const batch = this.batches.get(attempt) ?? new Allowance(lookupsPerBatch);
    this.batches.set(attempt, batch);
    // The first allowance is new for this operation, the second carries over; whichever runs out
    // first refuses the request.
    return documentReader({ stored: attempt.stored, after }, [new Allowance(lookupsPerOperation), batch]);
  }
}
