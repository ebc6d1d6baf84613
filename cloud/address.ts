/**
 * What a caller is counted by. A proxy adds the address last to `X-Forwarded-For`; what stands before it, anybody
 * can write. Of an IPv6 address only the first half counts: every line has all of the second to choose from.
 */
export function addressOf(forwarded: string | string[] = '') {
  const address = String(forwarded).split(',').at(-1)!.trim();
  if (!address.includes(':') || address.includes('.')) return address;
  const [before, after = []] = address.split('::').map(part => part.split(':').filter(Boolean));
  const zeros = Array.from({ length: 8 - before.length - after.length }, () => '0');
  return `${[...before, ...zeros, ...after].slice(0, 4).join(':')}::`;
}
