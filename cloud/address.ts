/**
 * What a caller is counted by. A proxy adds the address last to `X-Forwarded-For`, some with the connection's port; what stands before it,
 * anybody can write. Of an IPv6 address only the first 56 bits count: a line at home has all of the rest to choose from.
 */
export function addressOf(forwarded: string | string[] = '') {
  const added = String(forwarded).split(',').at(-1)!.trim();
  const address = /^\[(.*)\]/.exec(added)?.[1] ?? added.replace(/^([\d.]+):\d+$/, '$1');
  if (!address.includes(':') || address.includes('.')) return address;
  const [before, after = []] = address.split('::').map(part => part.split(':').filter(Boolean));
  const zeros = Array.from({ length: 8 - before.length - after.length }, () => '0');
  const [first, second, third, fourth] = [...before, ...zeros, ...after];
  return `${first}:${second}:${third}:${fourth.padStart(4, '0').slice(0, 2)}00::`;
}
