import { type MailBox, parseMailToUri } from 'corvane-spec';
import { convertMailBoxToMailBoxDisplayItem, escapeHtmlEntities } from 'corvane-utils';
import { type ComposeStart, useApp } from '#web/hooks/index.ts';

export const isMailtoUri = (uri: string) => uri.startsWith('mailto:');

const toRecipient = (mailBox: MailBox) => ({
  name: convertMailBoxToMailBoxDisplayItem(mailBox).name,
  email: mailBox.addr,
});

function toComposeStart(uri: string): ComposeStart | undefined {
  try {
    const { to, cc, bcc, subject, body } = parseMailToUri(uri);
    // The link's author must not be able to plant markup in the draft.
    const content = escapeHtmlEntities(body ?? '').replace(/\r\n|\r|\n/g, '<br>');
    return {
      to: to.map(toRecipient),
      cc: cc.map(toRecipient),
      bcc: bcc.map(toRecipient),
      subject,
      body: content ? { content, contentType: 'html' } : undefined,
    };
  } catch {
    return undefined;
  }
}

/** Undefined in a host without a compose window. */
export function useMailToUriHandler() {
  const { startCompose } = useApp().mail;
  if (!startCompose) return undefined;
  return (uri: string) => {
    const start = toComposeStart(uri);
    if (start) startCompose(start);
  };
}
