import type { Attempt } from '../firestore/guard';
import { Allowance, documentReader, existing, getting, requestOf } from './context';
import { anyId, type Step } from './match';
import { type Dialect, Ruleset } from './ruleset';
import type { Method } from './syntax';
import { fromJson } from './values';

export interface FileFacts {
  size: number;
  contentType: string;
  metadata?: Record<string, string>;
  /** Only of one that is stored. */
  timeCreated?: string;
}

export interface FileRequest {
  /** An upload is a `create`, also over an existing file; `update` changes metadata. */
  method: Method;
  bucket: string;
  /** The file's path; for `list`, the folder's. */
  name: string;
  stored?: FileFacts;
  incoming?: FileFacts;
}

const dialect: Dialect = {
  service: 'firebase.storage',
  lookups: { 'firestore.get': getting('stored'), 'firestore.exists': existing('stored') },
};

const lookupsPerRequest = 2;

/** Guards a project's files by the text of a rules file. */
export class FileGuard {
  private readonly rules: Ruleset;

  constructor(source: string) {
    this.rules = new Ruleset(source, dialect);
  }

  may(attempt: Attempt, { method, bucket, name, stored, incoming }: FileRequest) {
    const resourceOf = (file?: FileFacts) => {
      if (!file) return null;
      const { size, contentType, metadata = {}, timeCreated } = file;
      return fromJson({ bucket, name, size, contentType, metadata, timeCreated: timeCreated && new Date(timeCreated) });
    };
    const steps: Step[] = method === 'list' ? [...name.split('/').filter(Boolean), anyId] : name.split('/');
    return this.rules.allows(method, ['b', bucket, 'o', ...steps], {
      request: requestOf(attempt, method, { resource: resourceOf(incoming) }),
      resource: resourceOf(stored),
      document: documentReader(attempt, [new Allowance(lookupsPerRequest)]),
    });
  }
}
