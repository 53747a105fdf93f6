import { mailBoxToPerson } from 'corvane-spec';
import { convertPlainTextToHtml, strictConvertInputToMailBoxDisplayItems } from 'corvane-utils';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import { createEmptyMailData } from '../MailContentReactiveModel.ts';
import { resolveDefaultSender } from '../recipients/senders.ts';
import { SendMailType } from '../sendMailData.ts';
import type { MailBackup, MailBackupContent, UnloadedOrigin } from './backupStorage.ts';

/** What a mail is begun from, if that is known before it loads. */
export type MailOrigin = UnloadedOrigin &
  Pick<MailBackupContent, 'isMailMerge' | 'draftMailIds' | 'continuedBackupId'>;

/**
 * Keeps on this computer what is typed for a mail that hasn't loaded yet. Should the application end
 * before the mail has the text, it comes back in the reply, forward or draft that it was typed for, or
 * else in a new mail.
 */
export class EarlyTextBackup {
  /** Not the mail's own, which may name an earlier backup with more in it. */
  readonly id = crypto.randomUUID();
  readonly #deps: SdkDeps;
  readonly #origin: MailOrigin;
  #text = '';
  #writing: Promise<unknown> | undefined;
  #exists = false;
  #mayBeConfidential = false;
  /** Nothing else leads to an undone send yet, so that it is kept without any text, too. */
  #holdsOrigin: boolean;

  constructor(deps: SdkDeps, origin: MailOrigin) {
    this.#deps = deps;
    this.#origin = origin;
    this.#holdsOrigin = origin.unloadedRecall !== undefined;
  }

  /** Whether the mail lacks the text. */
  get isNeeded(): boolean {
    return this.#text.trim() !== '';
  }

  /** Of texts that follow each other quickly, only the latest is written. */
  async save(text: string, mayBeConfidential: boolean): Promise<void> {
    this.#text = text;
    this.#mayBeConfidential = mayBeConfidential;
    await this.#write({ awaitsSave: true });
    // All of it has been deleted again.
    if (text.trim() === '') await this.removeNeedless();
  }

  /** The mail has the text now. The backup goes with \`removeNeedless\`, once the mail is stored. */
  take(): void {
    this.#text = '';
  }

  /** The mail has loaded, or its window has gone. */
  releaseOrigin(): void {
    this.#holdsOrigin = false;
  }

  async removeNeedless(): Promise<void> {
    await this.#writing;
    if (!this.#exists || this.isNeeded || this.#holdsOrigin) return;
    this.#exists = false;
    await (await this.#deps.getDraftStorage()).delete(this.id);
  }

  /** For a mail that never loaded: leaves the text to the list of local drafts. */
  async close(): Promise<void> {
    await this.#write({ isClosed: true });
  }

  async #write(state: Partial<MailBackup>): Promise<void> {
    const text = this.#text;
    await this.#writing;
    if (text !== this.#text || !(this.isNeeded || this.#holdsOrigin)) return;
    this.#exists = true;
    this.#writing = this.#store(text, state);
    await this.#writing;
  }

  async #store(text: string, state: Partial<MailBackup>): Promise<void> {
    const [storage, from] = await Promise.all([
      this.#deps.getDraftStorage(),
      resolveDefaultSender(this.#deps),
    ]);
    // A forward begins in the field To, from which a Tab leads on.
    const isForward = this.#origin.unloadedForward ?? this.#origin.unloadedForwardedItems;
    const [addresses = '', ...others] = text.split('\t');
    const toRecipients = isForward
      ? strictConvertInputToMailBoxDisplayItems(addresses).map(mailBoxToPerson)
      : [];
    const words = toRecipients.length > 0 ? others.filter(Boolean).join('\n') : text;
    const content = words.trim() && `<div>${convertPlainTextToHtml(words)}</div>`;
    const written = await storage.set({
      id: this.id,
      savedTime: Date.now(),
      localFiles: [],
      sendMailOption: { type: SendMailType.NewMail },
      sendMailData: {
        ...createEmptyMailData(),
        from,
        toRecipients,
        attachments: [],
        body: { contentType: 'html', content },
      },
      mayBeConfidential: this.#mayBeConfidential,
      ...this.#origin,
      ...state,
    });
    if (written.isErr()) console.error('Failed to back up the first words.', written.value);
  }
}
