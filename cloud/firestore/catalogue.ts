import type { Change, StoredDocument } from './archive';
import type { FieldPath } from './field-path';
import type { Query, Row } from './query';
import type { Value } from './wire';

/** More than any app asks about; beyond it the catalogue starts afresh. */
const maxFields = 64;

/** A document cut down to some of its fields. */
class Outline implements Row {
  readonly path: string;
  private readonly values: (Value | undefined)[];

  constructor(
    document: Row,
    private readonly positions: ReadonlyMap<string, number>,
    fields: FieldPath[],
  ) {
    this.path = document.path;
    this.values = fields.map(field => document.valueAt(field));
  }

  valueAt(field: FieldPath) {
    return this.values[this.positions.get(field.text)!];
  }
}

/** One collection in memory, with only those fields of its documents that queries have asked about. */
export class Catalogue {
  private fields: FieldPath[] = [];
  private positions = new Map<string, number>();
  private outlines?: Map<string, Outline>;

  constructor(private readonly scan: () => Iterable<StoredDocument>) {}

  get isEmpty() {
    return !this.outlines?.size;
  }

  /** In no order, and without regard to the limit. */
  matching(query: Query): Row[] {
    const unknown = query.fields.filter(field => !this.positions.has(field.text));
    if (!this.outlines || unknown.length) this.read(this.fields.length > maxFields ? query.fields : [...this.fields, ...unknown]);
    const rows: Row[] = [];
    for (const outline of this.outlines!.values()) if (query.matches(outline)) rows.push(outline);
    return rows;
  }

  note({ path, after }: Change) {
    if (after) this.outlines?.set(path, new Outline(after, this.positions, this.fields));
    else this.outlines?.delete(path);
  }

  private read(fields: FieldPath[]) {
    const positions = new Map(fields.map((field, at) => [field.text, at]));
    const outlines = new Map<string, Outline>();
    for (const document of this.scan()) outlines.set(document.path, new Outline(document, positions, fields));
    this.fields = fields;
    this.positions = positions;
    this.outlines = outlines;
  }
}
