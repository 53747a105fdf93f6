import { emailKey, type Person, uniqueByEmail } from 'corvane-spec';
import { ReactiveModel } from 'corvane-utils';
import type { HtmlParser } from './body/htmlParser.ts';
import { htmlToPlain, plainToHtml } from './body/plainText.ts';
import type {
  ComposeMailData,
  ConfidentialMailConfig,
  MailBodyContentType,
} from './sendMailData.ts';

export function createEmptyMailData(): ComposeMailData {
  return {
    toRecipients: [],
    ccRecipients: [],
    bccRecipients: [],
    subject: '',
    body: { contentType: 'html', content: '' },
    saveToSendFolder: true,
    separatedSend: false,
    highPriority: false,
    requireReceipt: false,
    sendToIM: false,
  };
}

/**
 * The fields of a mail being written. With `separatedSend`, its value shows all recipients as Bcc,
 * while the stored value keeps the original split for when that is switched off again.
 */
export class MailContentReactiveModel extends ReactiveModel<{ mailData: ComposeMailData }> {
  constructor() {
    super({
      initValue: { mailData: createEmptyMailData() },
      modelTransformer: (stored) =>
        stored.mailData.separatedSend ? { mailData: mergeIntoBcc(stored.mailData) } : stored,
    });
  }

  /** Replaces the given fields in one update. */
  setFields(fields: Partial<ComposeMailData>): void {
    this.setValue({ mailData: { ...this.originValue.mailData, ...fields } });
  }

  /** Takes the Bcc list as the user sees it. */
  setBcc(recipients: Person[]): void {
    const stored = this.originValue.mailData;
    if (!stored.separatedSend) {
      this.setFields({ bccRecipients: recipients });
      return;
    }
    const edited = new Map(uniqueByEmail(recipients).map((user) => [emailKey(user.email), user]));
    const keep = (users: Person[]) =>
      users.flatMap((user) => edited.get(emailKey(user.email)) ?? []);
    const known = new Set(allRecipients(stored).map(({ email }) => emailKey(email)));
    const added = [...edited.values()].filter((user) => !known.has(emailKey(user.email)));
    this.setFields({
      toRecipients: keep(stored.toRecipients),
      ccRecipients: keep(stored.ccRecipients),
      bccRecipients: [...keep(stored.bccRecipients), ...added],
    });
  }

  setBodyContent(content: string): void {
    this.setFields({ body: { ...this.originValue.mailData.body, content } });
  }

  /** Converts the content along with the type. */
  setBodyContentType(contentType: MailBodyContentType, htmlParser: HtmlParser): void {
    const { body } = this.originValue.mailData;
    if (body.contentType === contentType) return;
    // An editor drops a plain space at the start or end of a line, where the next word would stick to
    // the last. Plain text has plain spaces there again, as in the line "-- " above a signature.
    const content =
      contentType === 'html'
        ? plainToHtml(body.content).replace(/(?<=^|<br>) | (?=<br>|$)/g, '&nbsp;')
        : htmlToPlain(body.content, htmlParser).replace(/(?<!\S)\u00a0|\u00a0(?!\S)/g, ' ');
    this.setFields({ body: { contentType, content } });
  }

  /** A confidential mail is never announced in the chat service. */
  setConfidentialMailConfig(config: ConfidentialMailConfig | undefined): void {
    this.setFields({ confidentialMailConfig: config, ...(config && { sendToIM: false }) });
  }

  override deactivate(): void {
    // It follows nothing.
  }
}

function allRecipients(mail: ComposeMailData): Person[] {
  return [...mail.toRecipients, ...mail.ccRecipients, ...mail.bccRecipients];
}

function mergeIntoBcc(mail: ComposeMailData): ComposeMailData {
  const bccRecipients = uniqueByEmail(allRecipients(mail));
  return { ...mail, toRecipients: [], ccRecipients: [], bccRecipients };
}
