/** Whether a domain lies below another one; a domain is no subdomain of itself. */
export function isSubdomain(domain: string, targetDomain: string): boolean {
  return domain.endsWith(`.${targetDomain}`);
}
