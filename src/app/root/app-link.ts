/** What follows the first of the domains that a link holds; empty when it holds none. Decoded, since the router encodes it again. */
export function linkedPath(link: string, domains: string[]): string {
  const domain = domains.find(domain => link.includes(domain));
  const path = domain ? link.slice(link.lastIndexOf(domain) + domain.length) : '';
  try {
    return decodeURI(path);
  } catch {
    return path;
  }
}
