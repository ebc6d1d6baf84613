import { deepCopy } from '#records';

/** A copy whose pictures, however deep they lie, keep their address but not their path: removing one never deletes the source's file. */
export function withoutImagePaths<Fields extends object>(record: Fields): Fields {
  const copy = deepCopy(record);
  dropPaths(copy);
  return copy;
}

function dropPaths(value: unknown) {
  if (typeof value !== 'object' || value === null) return;
  if ('url' in value && 'path' in value) delete value.path;
  Object.values(value).forEach(dropPaths);
}
