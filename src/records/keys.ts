/** "Hot Drinks" is "hotdrinks": how categories, groups and names are compared. */
export const slugOf = (name: string | null | undefined) =>
  String(name ?? '')
    .replaceAll(' ', '')
    .toLowerCase();

/** A signed 32-bit number in base 36: the key of an option set, a plate, a part. */
export const randomKey = () => crypto.getRandomValues(new Int32Array(1))[0].toString(36);

/** Digits that nobody can foresee, each as likely as any other. */
export function randomDigits(count: number): string {
  let digits = '';
  while (digits.length < count) {
    const [byte] = crypto.getRandomValues(new Uint8Array(1));
    if (byte < 250) digits += byte % 10;
  }
  return digits;
}

/** A version-4 UUID. `crypto.randomUUID` is missing on plain HTTP, which is how a shop's tablets reach its own computer. */
export function uuid(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6] = (bytes[6] & 0x0f) | 0x40;
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  const hex = Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('');
  return hex.replace(/(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
