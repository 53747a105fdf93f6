import { sortedEmailKeys } from 'corvane-spec';
import { unescapeHtmlEntities } from 'corvane-utils';
import { toBareText } from '../../../base/toBareText.ts';
import type { StoredSendAttempt } from '../drafts/backupStorage.ts';
import type { MissingFile } from '../drafts/draftHeaders.ts';
import type { MailBody } from '../sendMailData.ts';
import type { SendMailArgs } from './sendMailPayload.ts';

interface SentMail extends Pick<SendMailArgs, 'sendMailData' | 'mailMergeFileId'> {
  /** All files of a compose. Its mail lacks those that no upload has finished. */
  files?: readonly MissingFile[];
}

interface SendAttempt extends Omit<StoredSendAttempt, 'isUnchanged'> {
  /** What was sent. A backup only has it for the version that it restores. */
  content?: string;
  isRestored?: boolean;
}

function describeBody({ contentType, content }: MailBody): string[] {
  if (contentType === 'text') return [content.trim()];
  const links = content.matchAll(/\shref\s*=\s*"([^"]*)"/gi);
  return [toBareText(content), ...[...links].map(([, url = '']) => unescapeHtmlEntities(url))];
}

const describeFiles = ({ sendMailData, files = sendMailData.attachments }: SentMail) =>
  files.map(({ filename, size }) => JSON.stringify([filename, size])).sort();

/** A mail to the letter. */
function describeMail(mail: SentMail): string {
  const { draftMailId: _, ...content } = mail.sendMailData;
  return JSON.stringify([content, mail.mailMergeFileId, describeFiles(mail)]);
}

/** The same without what differs once the mail is restored, and an editor has written it again. */
function describeRestoredMail(mail: SentMail): string {
  const { draftMailId: _, from, body, attachments: __, ...fields } = mail.sendMailData;
  const { toRecipients, ccRecipients, bccRecipients, replyTo = [], ...options } = fields;
  return JSON.stringify([
    ...[[from], toRecipients, ccRecipients, bccRecipients, replyTo].map(sortedEmailKeys),
    describeBody(body),
    describeFiles(mail),
    Object.entries(options)
      .filter(([, value]) => value !== undefined)
      .sort(([one], [other]) => (one < other ? -1 : 1)),
    mail.mailMergeFileId,
  ]);
}

/**
 * What was sent under a compose's key without a response that tells whether it has left, since when it
 * may have, and whether it may still do so.
 */
export class SendAttempts {
  #unconfirmed: SendAttempt[] = [];
  /** Whose response isn't here yet. */
  #running: SendAttempt | undefined;

  get isEmpty(): boolean {
    return this.#unconfirmed.length === 0;
  }

  begin(mail: SentMail, recallKey: string | undefined): void {
    const content = describeMail(mail);
    this.#running = { content, leftAt: Date.now(), isLate: false, recallKey };
  }

  end(): void {
    this.#running = undefined;
  }

  /** Notes that nobody knows whether the mail has left. */
  add(mail: SentMail, { leftAt, isLate }: Pick<SendAttempt, 'leftAt' | 'isLate'>): void {
    const earlier = this.#find(mail);
    if (earlier) earlier.isLate ||= isLate;
    else {
      const recallKey = this.#running?.recallKey;
      this.#unconfirmed.push({ content: describeMail(mail), leftAt, isLate, recallKey });
    }
  }

  /** The attempt that must have succeeded if one has, unless it was another version of the mail. */
  findOnly(mail: SentMail): SendAttempt | undefined {
    return this.#unconfirmed.length === 1 ? this.#find(mail) : undefined;
  }

  /** Forgets those that would have arrived by now. */
  clearArrived(): void {
    this.#unconfirmed = this.#unconfirmed.filter(({ isLate }) => isLate);
  }

  clear(): void {
    this.#unconfirmed = [];
  }

  /** For a backup of the mail, which has the content already. */
  store(mail: SentMail): StoredSendAttempt[] {
    const running = this.#running && !this.#find(mail) ? [this.#running] : [];
    return [...this.#unconfirmed, ...running].map((attempt) => {
      const { leftAt, isLate, recallKey } = attempt;
      return { leftAt, isLate, recallKey, isUnchanged: isSame(attempt, mail) };
    });
  }

  /** `mail` is the one of the backup. */
  restore(stored: readonly StoredSendAttempt[], mail: SentMail): void {
    this.#unconfirmed = stored.map(({ isUnchanged, ...attempt }) => ({
      ...attempt,
      content: isUnchanged ? describeRestoredMail(mail) : undefined,
      isRestored: true,
    }));
  }

  #find(mail: SentMail): SendAttempt | undefined {
    return this.#unconfirmed.find((attempt) => isSame(attempt, mail));
  }
}

const isSame = ({ content, isRestored }: SendAttempt, mail: SentMail): boolean =>
  content === (isRestored ? describeRestoredMail(mail) : describeMail(mail));
