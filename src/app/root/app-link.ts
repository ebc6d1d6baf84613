/** What follows the first of the domains that a link holds; empty when it holds none. */
export function linkedPath(link: string, domains: string[]): string {
  const domain = domains.find(domain => link.includes(domain));
  return domain ? link.slice(link.lastIndexOf(domain) + domain.length) : '';
}
