import { parseMailToUri } from 'corvane-spec';
import { convertPlainTextToHtml, mailBoxesToPeople } from 'corvane-utils';
import { useApp } from '../host/appInterface.ts';
import type { ComposeStart } from '../host/appInterfaceTypes.ts';

export const isMailtoUri = (uri: string) => /^mailto:/i.test(uri);

/** Undefined for a broken link. */
export function readMailtoLink(
  uri: string,
): Pick<ComposeStart, 'to' | 'cc' | 'bcc' | 'subject' | 'body'> | undefined {
  try {
    const { to, cc, bcc, subject, body } = parseMailToUri(uri);
    return {
      to: mailBoxesToPeople(to),
      cc: mailBoxesToPeople(cc),
      bcc: mailBoxesToPeople(bcc),
      subject,
      // The link's author must not be able to plant markup in the draft.
      body: body ? { content: convertPlainTextToHtml(body), contentType: 'html' } : undefined,
    };
  } catch {
    return undefined;
  }
}

/** The addresses that a link writes to, decoded; of a broken link, its own text. */
export function getMailtoAddresses(uri: string): string {
  const addresses = readMailtoLink(uri)?.to?.map(({ email }) => email);
  return addresses?.join(', ') ?? uri.replace(/^mailto:|\?.*/gis, '');
}

/** Undefined in a host without a compose window. */
export function useMailToUriHandler() {
  const { startCompose } = useApp().mail;
  if (!startCompose) return undefined;
  return (uri: string) => {
    const start = readMailtoLink(uri);
    if (start) startCompose(start);
  };
}
