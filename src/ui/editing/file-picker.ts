/** A hidden file input, as far as it is needed. */
export interface FilePicker {
  files: ArrayLike<File> | null;
  value: string;
}

/** Empties the input, so that the same file can be picked again after a failure. */
export function takeFiles(picker: FilePicker): File[] {
  const files = Array.from(picker.files ?? []);
  picker.value = '';
  return files;
}
