import type { Attempt, Lookup } from '../firestore/guard';
import type { FieldOperator, Fields, Filter, Value } from '../firestore/wire';
import { DocumentGuard } from './document-guard';

export const now = new Date('2026-03-10T12:00:00Z');

export const documentRules = (body: string) =>
  `rules_version = '2';\nservice cloud.firestore { match /databases/{db}/documents {\n${body}\n} }`;

export const guardWith = (body: string) => new DocumentGuard(documentRules(body));

function wire(value: unknown): Value {
  if (value === null) return { nullValue: null };
  if (typeof value === 'string') return { stringValue: value };
  if (typeof value === 'boolean') return { booleanValue: value };
  if (typeof value === 'number') return Number.isInteger(value) ? { integerValue: String(value) } : { doubleValue: value };
  if (value instanceof Date) return { timestampValue: value.toISOString() };
  return Array.isArray(value) ? { arrayValue: { values: value.map(wire) } } : { mapValue: { fields: fieldsOf(value as object) } };
}

const fieldsOf = (data: object): Fields => Object.fromEntries(Object.entries(data).map(([key, value]) => [key, wire(value)]));

export const lookupOf =
  (documents: Record<string, object>): Lookup =>
  path =>
    documents[path] && fieldsOf(documents[path]);

export const attemptBy = (uid: string | undefined, documents: Record<string, object> = {}): Attempt => ({
  caller: uid ? { kind: 'user', uid, claims: { phone_number: '+61400000001' } } : { kind: 'guest' },
  now,
  stored: lookupOf(documents),
});

export const where = (fieldPath: string, op: FieldOperator, value: unknown): Filter => ({
  fieldFilter: { field: { fieldPath }, op, value: wire(value) },
});
export const and = (...filters: Filter[]): Filter => ({ compositeFilter: { op: 'AND', filters } });
export const or = (...filters: Filter[]): Filter => ({ compositeFilter: { op: 'OR', filters } });
