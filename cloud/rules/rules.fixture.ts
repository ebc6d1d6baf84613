import type { Attempt, Lookup } from '../firestore/guard';
import { toValue } from '../firestore/plain';
import { fieldsOf } from '../firestore/values';
import type { FieldOperator, Filter } from '../firestore/wire';
import { DocumentGuard } from './document-guard';

export const now = new Date('2026-03-10T12:00:00Z');

const documentRules = (body: string) => `rules_version = '2';\nservice cloud.firestore { match /databases/{db}/documents {\n${body}\n} }`;

export const guardWith = (body: string) => new DocumentGuard(documentRules(body));

export const lookupOf =
  (documents: Record<string, object>): Lookup =>
  path =>
    documents[path] && fieldsOf(toValue(documents[path]));

export const attemptBy = (uid: string | undefined, documents: Record<string, object> = {}): Attempt => ({
  caller: uid ? { kind: 'user', uid, claims: { phone_number: '+61400000001' } } : { kind: 'guest' },
  now,
  stored: lookupOf(documents),
});

export const where = (fieldPath: string, op: FieldOperator, value: unknown): Filter => ({
  fieldFilter: { field: { fieldPath }, op, value: toValue(value) },
});
export const and = (...filters: Filter[]): Filter => ({ compositeFilter: { op: 'AND', filters } });
export const or = (...filters: Filter[]): Filter => ({ compositeFilter: { op: 'OR', filters } });
