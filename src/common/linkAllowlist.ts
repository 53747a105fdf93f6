import { jsonParse } from 'corvane-spec';
import * as z from 'zod/mini';

export interface LinkAllowlist {
  /** Hosts whose links open without a warning, in lower case; a domain covers its subdomains. */
  domains: readonly string[];
  /** The senders of the service's own mails, in lower case. */
  systemAccount: readonly string[];
}

const entries = z.optional(z.array(z.string()));
const schema = z.object({ domains: entries, systemAccount: entries });

export function parseLinkAllowlist(json: string | undefined): LinkAllowlist {
  const { data } = schema.safeParse(jsonParse(json ?? '{}').value);
  const clean = (list: string[] = []) => list.map((entry) => entry.trim().toLowerCase());
  return { domains: clean(data?.domains), systemAccount: clean(data?.systemAccount) };
}
