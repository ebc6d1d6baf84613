import type { Change } from './archive';
import type { FieldPath } from './field-path';
import type { Query, Row } from './query';
import type { Value } from './wire';

/** More than any app asks about; beyond it the catalogue starts afresh. */
const maxFields = 64;

type Values = (Value | undefined)[];

/** A document cut down to some of its fields. */
class Outline implements Row {
  constructor(
    readonly path: string,
    public values: Values,
    private readonly positions: ReadonlyMap<string, number>,
  ) {}

  valueAt(field: FieldPath) {
    return this.values[this.positions.get(field.text)!];
  }
}

/** One collection in memory, with only those fields of its documents that queries have asked about. */
export class Catalogue {
  private readonly fields: FieldPath[] = [];
  private readonly positions = new Map<string, number>();
  private readonly outlines = new Map<string, Outline>();

  constructor(private readonly scan: (fields: FieldPath[]) => Iterable<[path: string, values: Values]>) {}

  get isWorthKeeping() {
    return this.outlines.size > 0 && this.fields.length <= maxFields;
  }

  /** In no order, and without regard to the limit. */
  matching(query: Query): Row[] {
    const unknown = query.fields.filter(field => !this.positions.has(field.text));
    if (unknown.length || !this.outlines.size) this.learn(unknown);
    const rows: Row[] = [];
    for (const outline of this.outlines.values()) if (query.matches(outline)) rows.push(outline);
    return rows;
  }

  note({ path, after }: Change) {
    if (!after) return void this.outlines.delete(path);
    const values = this.fields.map(field => after.valueAt(field));
    this.outlines.set(path, new Outline(path, values, this.positions));
  }

  private learn(fields: FieldPath[]) {
    for (const [path, values] of this.scan(fields)) {
      const outline = this.outlines.get(path);
      if (outline) outline.values = outline.values.concat(values);
      else this.outlines.set(path, new Outline(path, values, this.positions));
    }
    for (const field of fields) this.positions.set(field.text, this.fields.push(field) - 1);
  }
}
